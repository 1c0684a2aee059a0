/** Packages that few pages need and that are too large to come along with others. */
const heavy =
  /node_modules\/(chart\.js|@tiptap|@mantine\/tiptap|leaflet|topojson|world-atlas|@vladmandic|libphonenumber|driver\.js|dompurify|pdfmake|qr\/|@e965|write-excel|barcode-detector|@capacitor)/

/** What a signed-in user sees first: the frame, the main page and the menus. */
const frame = /\/client\/(components\/frame\/|partials\/(Main|core\/Menu)View|screens\/shell\/(Main|CoreMenu)Ctrl)/

/** What nearly every other page stands on: forms and listings, and the list of calls. */
const forms =
  /\/(client\/(core|forms|resources|components|generated|screens\/masterdata|partials\/core)|common\/actions)\//

const folderOf = (path: string) => /\/client\/((?:screens|partials)(?:\/.*)?)\//.exec(path)?.[1]?.replaceAll('/', '-')

/** The component gallery uses nearly everything and is seldom opened, so it gets what all others have left. */
const isGallery = (folder: string | undefined) => folder?.includes('-sample')

interface Modules {
  getModuleInfo(id: string): { importedIds: readonly string[]; importers: readonly string[] } | null
}

/**
 * How the client's modules are put into scripts, so that a page waits for few of them: the sign-in page, the list of
 * pages, the frame, the forms, what several areas share, and one for each folder of pages or screens. Each takes along
 * what it imports and no earlier one has taken.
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
  const users = new Map<string, string[]>()
  /** The folders whose pages or screens need a module. */
  const usersOf = (id: string, modules: Modules): string[] => {
    const folder = folderOf(id.replaceAll('\\', '/'))
    if (folder) return isGallery(folder) ? [] : [folder]
    if (!users.has(id)) {
      // Packages may import in circles.
      users.set(id, [])
      users.set(id, [...new Set(modules.getModuleInfo(id)?.importers.flatMap((user) => usersOf(user, modules)))])
    }
    return users.get(id)!
  }
  // Left to the first folder that needs it, a module would bring that folder's script to all the others.
  const shared = (id: string, modules: Modules) => {
    const path = id.replaceAll('\\', '/')
    if (isHeavy(id, modules)) return undefined
    if (usersOf(id, modules).length < 2) return undefined
    if (/\/(common|big\.js)\//.test(path)) return 'shared-rules'
    if (/@tabler|@mantine\/hooks/.test(path)) return 'shared-basics'
    return path.includes('/node_modules/') ? 'shared-widgets' : 'shared-device'
  }
  return [
    { name: 'start', tags: ['$initial' as const], priority: 6 },
    { name: 'pages', test: /(registerPages|Family)\.ts$/, priority: 5 },
    { debugName: 'frame', name: light((path) => (frame.test(path) ? 'frame' : undefined)), priority: 4 },
    { debugName: 'forms', name: light((path) => (forms.test(path) ? 'forms' : undefined)), priority: 3 },
    { debugName: 'shared', name: shared, priority: 2 },
    {
      debugName: 'folders',
      name: light((path) => (isGallery(folderOf(path)) ? undefined : folderOf(path))),
      priority: 1,
    },
    { debugName: 'gallery', name: light(folderOf), priority: 0 },
  ]
}
