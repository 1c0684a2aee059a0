/** Packages that few pages need and that are too large to come along with others. */
const heavy =
  /node_modules\/(chart\.js|@tiptap|@mantine\/tiptap|leaflet|topojson|world-atlas|@vladmandic|libphonenumber|driver\.js|dompurify|pdfmake|qr\/|@e965|write-excel|barcode-detector|@capacitor)/

/** What a signed-in user sees first: the frame, the main page and the menus. */
const frame = /\/client\/(components\/frame\/|partials\/(Main|core\/Menu)View|screens\/shell\/(Main|CoreMenu)Ctrl)/

/** What nearly every other page stands on: forms and listings, and the list of calls. */
const forms =
  /\/(client\/(core|forms|resources|components|generated|screens\/masterdata|partials\/core)|common\/actions)\//

interface Modules {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null
}

/**
 * How the client's modules are put into scripts, so that a page waits for few of them: the sign-in page, the frame, the
 * forms, and one for each folder of pages or screens. Each takes along what it imports and no earlier one has taken.
 */
export function groupScripts() {
  const known = new Map<string, boolean>()
  const isHeavy = (id: string, modules: Modules): boolean => {
    if (id.includes('/node_modules/')) return heavy.test(id)
    if (!known.has(id))
      known.set(id, modules.getModuleInfo(id)?.importedIds.some((used) => isHeavy(used, modules)) ?? false)
    return known.get(id)!
  }
  const light = (nameOf: (path: string) => string | undefined) => (id: string, modules: Modules) => {
    const path = id.replaceAll('\\', '/')
    return path.includes('/node_modules/') || isHeavy(id, modules) ? undefined : nameOf(path)
  }
  return [
    { name: 'start', tags: ['$initial' as const], priority: 4 },
    { debugName: 'frame', name: light((path) => (frame.test(path) ? 'frame' : undefined)), priority: 3 },
    { debugName: 'forms', name: light((path) => (forms.test(path) ? 'forms' : undefined)), priority: 2 },
    {
      debugName: 'folders',
      name: light((path) => /\/client\/((?:screens|partials)(?:\/.*)?)\//.exec(path)?.[1]?.replaceAll('/', '-')),
      priority: 1,
    },
  ]
}
