import 'leaflet/dist/leaflet.css'
import L from 'leaflet'
import { useEffect, useRef, useState } from 'react'
import type { MapTiles } from '../../../../../common/actions/hranalytics/analyses.ts'
import { notyHelper } from '../../../../core/notices.ts'
import { t } from '../../../../core/translations.ts'
import { type MapCenter, type MapMarker, zoomLimits } from '../../../../screens/hranalytics/OLMap.ts'
import styles from './MapView.module.css'
import { readOutlines } from './readOutlines.ts'

interface Props {
  center: MapCenter
  markers: readonly MapMarker[]
  tiles?: MapTiles
  /** Tells where the user has dragged or zoomed to. */
  moved: (center: MapCenter) => void
}

/** Most lines of a label; the list beside the map has them all. */
const mostLines = 9

/** Markers on the outlines of the countries, which come with the application; streets only from a named server. */
export default function MapView({ center, markers, tiles, moved }: Props) {
  const place = useRef<HTMLDivElement>(null)
  const [map, setMap] = useState<L.Map>()
  const tell = useRef(moved)

  useEffect(() => {
    const made = L.map(place.current!, {
      ...zoomLimits,
      fadeAnimation: false,
      zoomControl: false,
      attributionControl: false,
    })
    L.control.scale({ imperial: false }).addTo(made)
    made.createPane('outlines').style.zIndex = '100' // beneath the streets
    let isOpen = true
    const look = { pane: 'outlines', interactive: false, renderer: L.canvas({ pane: 'outlines' }) }
    readOutlines().then(
      (land) =>
        isOpen &&
        L.polygon(land, { ...look, color: '#7c888c', weight: 1, fillColor: '#f8f7f1', fillOpacity: 1 }).addTo(made),
      (failure: unknown) => isOpen && notyHelper.displayError(failure, t),
    )
    made.on('moveend', () =>
      tell.current({ lat: made.getCenter().lat, lon: made.getCenter().lng, zoom: made.getZoom() }),
    )
    const sizes = new ResizeObserver(() => made.invalidateSize())
    sizes.observe(place.current!)
    setMap(made)
    return () => {
      isOpen = false
      sizes.disconnect()
      made.remove()
    }
  }, [])

  const { lat, lon, zoom } = center
  useEffect(() => {
    const isThere = map?.getZoom() === zoom && map.getCenter().equals([lat, lon])
    if (!isThere) map?.setView([lat, lon], zoom, { animate: false })
  }, [map, lat, lon, zoom])

  useEffect(() => {
    const streets = map && tiles?.url ? L.tileLayer(tiles.url).addTo(map) : undefined
    return () => void streets?.remove()
  }, [map, tiles])

  useEffect(() => {
    const pins = map && L.layerGroup(markers.map((marker) => pinOf(marker, map))).addTo(map)
    return () => void pins?.remove()
  }, [map, markers])

  return (
    <>
      <div ref={place} className={styles.map} role="group" aria-label={t('Map')} />
      {tiles?.url && tiles.credit && <small className={styles.credit}>{tiles.credit}</small>}
    </>
  )
}

function pinOf({ lat, lon, place, label: { message } }: MapMarker, map: L.Map): L.Marker {
  const lines = message.split('\n')
  // The library would read a text as markup.
  const label = document.createElement('div')
  const more = lines.length > mostLines ? [`+${lines.length - mostLines}`] : []
  label.textContent = [place, ...lines.slice(0, mostLines), ...more].join('\n')
  const icon = L.divIcon({ className: styles.pin, iconSize: [32, 36], iconAnchor: [16, 36], tooltipAnchor: [0, -18] })
  const pin = L.marker([lat, lon], { icon, riseOnHover: true })
  pin.bindTooltip(label, { className: styles.label, opacity: 1 })
  // The label opens towards the larger half of the map.
  pin.on('tooltipopen', ({ tooltip }) => {
    const isLow = lat < map.getCenter().lat
    L.setOptions(tooltip, { direction: isLow ? 'top' : 'bottom', offset: [0, isLow ? -14 : 18] })
    tooltip.update()
  })
  // After a tap the label stays for as long as its marker has the focus.
  pin.on('click', () => pin.getElement()!.focus({ preventScroll: true }))
  pin.on('mouseout', () => pin.getElement() === document.activeElement && pin.openTooltip())
  return pin.on('add', () => pin.getElement()!.setAttribute('aria-label', place))
}
