export interface MapCenter {
  lat: number
  lon: number
  zoom: number
}

const toDegrees = (value: unknown) => (typeof value === 'number' ? Number(value.toFixed(8)) : 0)

/** A place on the map. Its name and its label's message are text; the message may have several lines. */
export class MapMarker {
  readonly label: { readonly message: string }
  readonly lat: number
  readonly lon: number
  readonly place: string

  constructor(message: unknown, lat: unknown, lon: unknown, place?: string | null) {
    this.label = { message: typeof message === 'string' ? message : '' }
    this.lat = toDegrees(lat)
    this.lon = toDegrees(lon)
    this.place = place || `${this.lat}, ${this.lon}`
  }
}

/** Markers, and their centre: the middle of the smallest box that holds them all. Without any it stays where it was. */
export class OLMap {
  #markers: MapMarker[] = []
  readonly #center: MapCenter = { lat: 0, lon: 0, zoom: 5 }
  #box: Partial<Record<'lat' | 'lon', [least: number, most: number]>> = {}

  addMarker(marker: MapMarker): void {
    for (const axis of ['lat', 'lon'] as const) {
      const ends = [marker[axis], ...(this.#box[axis] ?? [])]
      const [least, most] = (this.#box[axis] = [Math.min(...ends), Math.max(...ends)])
      this.#center[axis] = toDegrees((least + most) / 2)
    }
    this.#markers.push(marker)
  }

  /** Takes away every marker with the same message. */
  removeMarker({ label }: MapMarker): void {
    const kept = this.#markers.filter((marker) => marker.label.message !== label.message)
    this.#markers = []
    this.#box = {}
    for (const marker of kept) this.addMarker(marker)
  }

  getMarkers(): MapMarker[] {
    return this.#markers
  }

  /** The record follows later changes of the markers. */
  getCenter(): MapCenter {
    return this.#center
  }
}

export const zoomLimits = { minZoom: 1, maxZoom: 18 }
