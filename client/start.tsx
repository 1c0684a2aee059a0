import '@fontsource-variable/ibm-plex-sans/wght.css'
import '@fontsource/ibm-plex-sans-thai-looped/thai-400.css'
import '@fontsource/ibm-plex-sans-thai-looped/thai-500.css'
import '@fontsource/ibm-plex-sans-thai-looped/thai-600.css'
import '@mantine/core/styles/baseline.layer.css'
import '@mantine/core/styles/default-css-variables.layer.css'
import '@mantine/core/styles/global.layer.css'
import './styles.css'
import 'virtual:theme.css'
import { MantineProvider } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { lazy, Suspense } from 'react'
import { createRoot } from 'react-dom/client'
import { EndedSignIn } from './components/app/EndedSignIn.tsx'
import { NoticeView } from './components/app/NoticeView.tsx'
import { RouteView } from './components/app/RouteView.tsx'
import { Frame } from './components/frame/Frame.tsx'
import { holdSlips } from './components/holdSlips.ts'
import { keepKeysAhead } from './components/keysAhead.ts'
import { replaceFigures } from './components/replaceFigures.ts'
import { followScans } from './components/scans.ts'
import { tellCut } from './components/tellCut.ts'
import { leaveWritingAlone } from './components/writing.ts'
import { modals } from './core/modals.ts'
import { registerLater, registerModules } from './core/registry.ts'
import { startCore } from './core/startCore.ts'
import { bringTexts, language } from './core/translations.ts'
import { completeArrays } from './device/completeArrays.ts'
import { hasChineseFont } from './device/hasChineseFont.ts'
import LoginView from './partials/shell/LoginView.tsx'
import LoginCtrl from './screens/shell/LoginCtrl.ts'
import { theme } from './theme.ts'
import App from './translations/en/App.json'
import Login from './translations/en/Login.json'

registerModules(
  // The login page comes along, with its English texts: most users begin with it.
  { LoginView: async () => ({ default: LoginView }), LoginCtrl: async () => ({ default: LoginCtrl }) },
  import.meta.glob(['./partials/{Main,core/Menu}View.tsx', './screens/shell/{Main,CoreMenu}Ctrl.ts']),
)
// The list of all other pages is an eighth of what a first page would wait for.
registerLater(() => import('./registerPages.ts'))
bringTexts('en', { App, Login })

const ModalPages = lazy(() => import('./components/app/ModalPages.tsx'))
const OpenModalPages = observer(() => <Suspense>{modals.open.length > 0 && <ModalPages />}</Suspense>)

const application = (
  <MantineProvider theme={theme} withCssVariables={false} forceColorScheme="light" withGlobalClasses={false}>
    <Frame>
      <RouteView />
    </Frame>
    <OpenModalPages />
    <NoticeView />
    <EndedSignIn />
  </MantineProvider>
)

completeArrays()
holdSlips()
leaveWritingAlone()
keepKeysAhead()
followScans()
replaceFigures()
tellCut()
void startCore().then(() => {
  // Left until the first text needs it, the font comes too late: the page is laid out twice, in two fonts.
  document.fonts.load("1em 'IBM Plex Sans Variable'").catch(() => undefined)
  createRoot(document.querySelector('#app')!).render(application)
  // Chinese comes in a hundred files by character. Their list must not hold up a first page in another language.
  setTimeout(
    () => hasChineseFont() || void import('@fontsource-variable/noto-sans-sc/wght.css'),
    language.current === 'zh' ? 0 : 1500,
  )
})
