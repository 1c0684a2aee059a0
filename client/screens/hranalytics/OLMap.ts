export interface MapCenter {
  lat: number
  lon: number
  zoom: number
}

const toDegrees = (value: unknown) => (typeof value === 'number' ? Number(value.toFixed(8)) : 0)

/** A place on the map. Its name and the lines of its label are text. */
export class MapMarker {
  readonly lines: readonly string[]
  readonly lat: number
  readonly lon: number
  readonly place: string

  constructor(lines: readonly string[], lat: unknown, lon: unknown, place?: string | null) {
    this.lines = lines
    this.lat = toDegrees(lat)
    this.lon = toDegrees(lon)
    this.place = place || `${this.lat}, ${this.lon}`
  }
}

/** Markers, and the centre from which all of them are best seen. */
export class OLMap {
  readonly #markers: MapMarker[] = []

  addMarker(marker: MapMarker): void {
    this.#markers.push(marker)
  }

  getMarkers(): MapMarker[] {
    return this.#markers
  }

  /** The middle of the smallest box that holds them all. */
  getCenter(): MapCenter {
    const middle = (axis: 'lat' | 'lon') => {
      const sorted = this.#markers.map((marker) => marker[axis]).sort((one, other) => one - other)
      return toDegrees(((sorted[0] ?? 0) + (sorted.at(-1) ?? 0)) / 2)
    }
    return { lat: middle('lat'), lon: middle('lon'), zoom: 5 }
  }
}

export const zoomLimits = { minZoom: 1, maxZoom: 18 }
