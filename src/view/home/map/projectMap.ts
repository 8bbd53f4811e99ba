import 'leaflet/dist/leaflet.css'
import * as leaflet from 'leaflet'
import { shell } from '@shell'
import { findProjectAreaAt, type ProjectArea, type ProjectLabel } from './areas'
import { cityCentres } from './cities'
import { computeMapLabelRises } from './spreading'

/** The zoom level up to which the map shows one label for each project. Above it the map shows the projects' areas. */
const LABELS_UP_TO = 13
const CLOSE = 16
const FIRST_SIGHT = 2
const CENTRE: leaflet.LatLngExpression = [35.5, 104]
const LABEL_HEIGHT = 44
const CITY_DISTANCE = 72

type Place = readonly [longitude: number, latitude: number]

const toLatLng = ([longitude, latitude]: Place) => leaflet.latLng(latitude, longitude)

function textMarker(text: string, place: Place, className: string, interactive: boolean) {
  const html = document.createElement('span')
  html.textContent = text
  return leaflet.marker(toLatLng(place), {
    icon: leaflet.divIcon({ html, className, iconSize: undefined }),
    interactive,
    keyboard: interactive,
  })
}

/** Without map tiles, shows the names of cities for orientation, as many as there is room for. */
function nameCities(map: leaflet.Map) {
  const names = leaflet.layerGroup().addTo(map)
  map.on('moveend', () => {
    names.clearLayers()
    const shown: leaflet.Point[] = []
    for (const { name, longitude, latitude } of cityCentres) {
      const place = map.latLngToContainerPoint([latitude, longitude])
      if (!map.getSize().contains(place) || shown.some((other) => other.distanceTo(place) < CITY_DISTANCE)) continue
      shown.push(place)
      names.addLayer(textMarker(name, [longitude, latitude], 'city-name', false).setZIndexOffset(-10_000))
    }
  })
}

function openMap(element: HTMLElement) {
  const { mapTiles } = shell.settings
  const map = leaflet.map(element, {
    zoomControl: false,
    attributionControl: Boolean(mapTiles),
    minZoom: FIRST_SIGHT,
    maxZoom: 19,
    zoomSnap: 0.5,
  })
  map.attributionControl?.setPrefix(false)
  leaflet.control.zoom({ position: 'bottomright', zoomInTitle: '放大', zoomOutTitle: '缩小' }).addTo(map)
  if (mapTiles) {
    const { address, attribution } = mapTiles
    // This referrer policy tells the service worker to load the tiles without checking their size.
    leaflet.tileLayer(address, { attribution, maxZoom: 19, referrerPolicy: 'strict-origin' }).addTo(map)
  } else nameCities(map)
  return map.setView(CENTRE, FIRST_SIGHT)
}

/** Draws a map of the projects in the element, and calls `onArea` when the user taps an area. */
export function createProjectMap(element: HTMLElement, onArea: (area: ProjectArea) => void) {
  const map = openMap(element)
  const drawn = leaflet.layerGroup().addTo(map)
  let areas: readonly ProjectArea[] = []
  let labels: readonly ProjectLabel[] = []
  const showsAreas = () => map.getZoom() > LABELS_UP_TO
  const moveTo = (place: Place, zoom = CLOSE) => void map.setView(toLatLng(place), zoom)

  function drawAreas() {
    for (const {
      shape: { points, bgColor, text, position },
    } of areas) {
      if (!position) continue
      const ring = points.map(({ x, y }) => toLatLng([x, y]))
      drawn.addLayer(leaflet.polygon(ring, { stroke: false, fillColor: bgColor, fillOpacity: 0.6, interactive: false }))
      if (text) drawn.addLayer(textMarker(text, position, 'area-label', false))
    }
  }

  function drawLabels() {
    const markers = labels.map(({ name, position }) =>
      textMarker(name, position, 'project-label', true)
        .on('click', () => moveTo(position))
        .addTo(drawn),
    )
    const boxes = markers.map((marker) => {
      const { x, y } = map.latLngToLayerPoint(marker.getLatLng())
      return { x, y, width: marker.getElement()!.offsetWidth }
    })
    computeMapLabelRises(boxes, LABEL_HEIGHT).forEach((rise, index) =>
      markers[index]!.getElement()!.style.setProperty('--rise', `${rise}px`),
    )
  }

  function draw() {
    drawn.clearLayers()
    if (showsAreas()) drawAreas()
    else drawLabels()
  }

  map.on('zoomend', draw)
  map.on('click', ({ latlng: { lng, lat } }) => {
    const area = showsAreas() && findProjectAreaAt(areas, [lng, lat])
    if (area) onArea(area)
  })

  return {
    show(newAreas: readonly ProjectArea[], newLabels: readonly ProjectLabel[]) {
      areas = newAreas
      // Draws the southern labels first: the northern ones then rise above them.
      labels = [...newLabels].sort((one, other) => one.position[1] - other.position[1])
      draw()
    },
    moveTo,
    /** Moves the map to the city, at the highest zoom level that still shows project labels. */
    showCity: (place: Place) => moveTo(place, LABELS_UP_TO),
    remove: () => void map.remove(),
  }
}

export type ProjectMap = ReturnType<typeof createProjectMap>
