import { convertCssVariables, DEFAULT_THEME, defaultCssVariablesResolver, mergeMantineTheme } from '@mantine/core'
import type { Plugin } from 'vite'
import { colorVariables, theme } from '../client/theme.ts'

/** Offers the theme's variables as "virtual:theme.css", so that no start of the client has to work them out. */
export function themeVariables(): Plugin {
  const id = 'virtual:theme.css'
  return {
    name: 'theme-variables',
    resolveId: (source) => (source === id ? `\0${id}` : undefined),
    load: (source) => (source === `\0${id}` ? writeVariables() : undefined),
  }
}

/** What differs from the variables that Mantine's own stylesheet sets. */
function writeVariables(): string {
  const given = defaultCssVariablesResolver(DEFAULT_THEME)
  const own = defaultCssVariablesResolver(mergeMantineTheme(DEFAULT_THEME, theme))
  const differing = (part: 'variables' | 'light', more: typeof given.light = {}) => {
    const known = new Map(Object.entries(given[part]))
    return Object.fromEntries(
      Object.entries({ ...own[part], ...more }).filter(([name, value]) => known.get(name) !== value),
    )
  }
  const variables = { variables: differing('variables'), light: differing('light', colorVariables), dark: {} }
  return convertCssVariables(variables, ':root')
}
