type Layer = { close: () => void }

/** What lies over the page and can be closed, the newest last. */
const layers: Layer[] = []

/** Lets "back" close what has just been opened over the page. The answer takes it off, once it is gone. */
export function layOver(close: () => void): () => void {
  const layer = { close }
  layers.push(layer)
  return () => {
    if (layers.includes(layer)) layers.splice(layers.indexOf(layer), 1)
  }
}

/** Closes the newest; false when nothing lies over the page. */
export function closeTopLayer(): boolean {
  const top = layers.at(-1)
  top?.close()
  return Boolean(top)
}
