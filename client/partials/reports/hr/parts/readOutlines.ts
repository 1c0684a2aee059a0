import { feature } from 'topojson-client'
import address from 'world-atlas/countries-50m.json?url'

type Ring = [latitude: number, longitude: number][]

/** Every piece of land as its rings, the outer one first. */
export async function readOutlines(): Promise<Ring[][]> {
  const world = await (await fetch(address)).json()
  const { features } = feature(world, world.objects.countries) as unknown as GeoJSON.FeatureCollection<
    GeoJSON.Polygon | GeoJSON.MultiPolygon
  >
  return features
    .flatMap(({ geometry }) => (geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates))
    .map((rings) => rings.map(unwrap))
    .filter(([outer]) => outer![0]![0] > -60) // the ring around the pole can't be drawn flat
}

/** Land that crosses the date line goes on beyond it, instead of drawing a line around the world. */
function unwrap(ring: GeoJSON.Position[]): Ring {
  let last = ring[0]![0]!
  return ring.map(([longitude = 0, latitude = 0]) => {
    last = longitude + 360 * Math.round((last - longitude) / 360)
    return [latitude, last]
  })
}
