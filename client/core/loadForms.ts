import { registerOthers } from './registry.ts'

/** Loads the styles of the large components, and with them the script of forms and listings. */
export const loadForms = (): Promise<unknown> => import('@mantine/core/styles.layer.css')

/** The same, and the list of pages, while the user looks at a menu: once it is drawn, and ahead of his choice. */
export function loadFormsAhead(): void {
  globalThis.requestAnimationFrame?.(() => setTimeout(() => void Promise.allSettled([loadForms(), registerOthers()])))
}
