/** A widget's settings from their JSON text. What can't be read counts as none. */
export function readConfig(text: string | null | undefined): Record<string, unknown> {
  try {
    const config: unknown = JSON.parse(text || '{}')
    return typeof config === 'object' && config !== null && !Array.isArray(config)
      ? (config as Record<string, unknown>)
      : {}
  } catch {
    return {}
  }
}
