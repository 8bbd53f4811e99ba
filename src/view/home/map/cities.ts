import { cityTable } from './cityTable'

interface Place {
  longitude: number
  latitude: number
}

interface CityCentre extends Place {
  name: string
}

/** Farther away than this, in degrees, nobody is in the city. */
const REACH = 2.5

export const cities: readonly CityCentre[] = Array.from(
  cityTable.matchAll(/(\S+) (\S+) (\S+)/g),
  ([, name, longitude, latitude]) => ({ name: name!, longitude: Number(longitude), latitude: Number(latitude) }),
)

/** "杭州" and "杭州市" are the same. */
export const cityNamed = (name: string): CityCentre | undefined => cities.find((city) => name.startsWith(city.name))

/** The city whose centre is nearest. */
export function cityAt({ longitude, latitude }: Place): CityCentre | undefined {
  const narrowing = Math.cos((latitude * Math.PI) / 180)
  const distance = (city: Place) => Math.hypot((city.longitude - longitude) * narrowing, city.latitude - latitude)
  const nearest = cities.reduce((one, other) => (distance(other) < distance(one) ? other : one))
  return distance(nearest) < REACH ? nearest : undefined
}

/** Null when the phone doesn't know where it is, or the user keeps it to himself. */
export function locateCity(): Promise<string | null> {
  return new Promise((resolve) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(cityAt(coords)?.name ?? null),
      () => resolve(null),
      { timeout: 20_000, maximumAge: 600_000 },
    )
  })
}
