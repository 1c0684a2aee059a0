import { convertCssVariables, DEFAULT_THEME, defaultCssVariablesResolver, mergeMantineTheme } from '@mantine/core'
import type { Plugin } from 'vite'
import { cssVariables, theme } from '../client/theme.ts'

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
  const whole = mergeMantineTheme(DEFAULT_THEME, theme)
  const given = defaultCssVariablesResolver(DEFAULT_THEME)
  const [base, own] = [defaultCssVariablesResolver(whole), cssVariables(whole)]
  const differing = (part: 'variables' | 'light') => {
    const known = new Map(Object.entries(given[part]))
    return Object.fromEntries(
      Object.entries({ ...base[part], ...own[part] }).filter(([name, value]) => known.get(name) !== value),
    )
  }
  return convertCssVariables({ variables: differing('variables'), light: differing('light'), dark: {} }, ':root')
}
