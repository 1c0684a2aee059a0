import '@fontsource-variable/ibm-plex-sans/wght.css'
import '@fontsource/ibm-plex-sans-thai-looped/thai-400.css'
import '@fontsource/ibm-plex-sans-thai-looped/thai-500.css'
import '@fontsource/ibm-plex-sans-thai-looped/thai-600.css'
import '@mantine/core/styles/baseline.layer.css'
import '@mantine/core/styles/default-css-variables.layer.css'
import '@mantine/core/styles/global.layer.css'
import './styles.css'
import { MantineProvider } from '@mantine/core'
import { createRoot } from 'react-dom/client'
import { ModalPages } from './components/app/ModalPages.tsx'
import { NoticeView } from './components/app/NoticeView.tsx'
import { RouteView } from './components/app/RouteView.tsx'
import { Frame } from './components/frame/Frame.tsx'
import { registerFamily, registerModules } from './core/registry.ts'
import { startCore } from './core/startCore.ts'
import { families } from './families.ts'
import { cssVariables, theme } from './theme.ts'

registerModules(import.meta.glob(['./partials/**/*.tsx', '!**/*.test.tsx']), import.meta.glob(['./screens/**/*Ctrl.ts', '!**/*.test.ts']))
for (const family of families) registerFamily(family)
void startCore()

createRoot(document.querySelector('#app')!).render(
  <MantineProvider theme={theme} cssVariablesResolver={cssVariables} forceColorScheme="light">
    <Frame>
      <RouteView />
    </Frame>
    <ModalPages />
    <NoticeView />
  </MantineProvider>,
)
