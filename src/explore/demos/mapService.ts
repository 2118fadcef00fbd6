import type { Service } from './demoServices.ts'

/** What the page uses of the map service's web interface. */
interface MapInterface {
  Map: new (element: string, options: object) => Map
  Geolocation: new (options: object) => { getCurrentPosition: (answer: () => void) => void }
  AutoComplete: new (options: { input: string }) => {
    on: (event: 'select', listener: (choice: { poi: Place }) => void) => void
  }
  PlaceSearch: new (options: { map: Map }) => { setCity: (adcode: string) => void; search: (name: string) => void }
}
interface Map {
  addControl: (control: object) => void
  destroy: () => void
}
interface Place {
  name: string
  /** code of its area */
  adcode: string
}
type WithMaps = typeof globalThis & {
  AMapLoader: { load: (options: { key: string; version: string; plugins: string[] }) => Promise<MapInterface> }
}

const plugins = ['ToolBar', 'Scale', 'HawkEye', 'MapType', 'Geolocation', 'AutoComplete', 'PlaceSearch', 'Geocoder']

export function loadMaps({ key, securityCode }: Service<'map'>): Promise<MapInterface> {
  // The service reads it there while it loads.
  Object.assign(globalThis, { _AMapSecurityConfig: { securityJsCode: securityCode } })
  return (globalThis as WithMaps).AMapLoader.load({
    key,
    version: '2.0',
    plugins: plugins.map((name) => `AMap.${name}`),
  })
}

/** Draws the map into one element, shows where the phone is, and finds what is typed into a field. Returns its end. */
export function drawMap(maps: MapInterface, { element, input }: { element: string; input: string }): () => void {
  const map = new maps.Map(element, { viewMode: '3D', zoom: 5, center: [105.602725, 37.076636] })
  const geolocation = new maps.Geolocation({
    enableHighAccuracy: true,
    timeout: 10_000,
    position: 'RB',
    offset: [10, 20],
    zoomToAccuracy: true,
  })
  map.addControl(geolocation)
  geolocation.getCurrentPosition(() => {})

  const placeSearch = new maps.PlaceSearch({ map })
  new maps.AutoComplete({ input }).on('select', ({ poi }) => {
    placeSearch.setCity(poi.adcode)
    placeSearch.search(poi.name)
  })
  return () => map.destroy()
}
