import { expect, it } from 'vitest'
import { MapMarker, OLMap } from './OLMap.ts'

it('keeps its centre in the middle of the markers that are left', () => {
  const map = new OLMap()
  const center = map.getCenter()
  const seen = () => [map.getMarkers().length, center.lat, center.lon]
  map.addMarker(new MapMarker('Gate', 1.123456789, 100))
  map.addMarker(new MapMarker('Yard', 2, 110))
  map.addMarker(new MapMarker('Yard', -9, 101))
  expect(seen()).toEqual([3, -3.5, 105])
  map.removeMarker(new MapMarker('Yard', 0, 0))
  expect(seen()).toEqual([1, 1.12345679, 100])
  map.removeMarker(new MapMarker('Gate', 0, 0))
  expect(seen()).toEqual([0, 1.12345679, 100])
  map.addMarker(new MapMarker(null, '5', undefined))
  expect(seen()).toEqual([1, 0, 0])
})
