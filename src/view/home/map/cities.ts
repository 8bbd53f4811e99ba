import { cityCentreTable } from './cityTable'

interface Place {
  longitude: number
  latitude: number
}

interface CityCentre extends Place {
  name: string
}

/** In degrees. A place farther than this from all city centres belongs to no city. */
const REACH = 2.5

export const cityCentres: readonly CityCentre[] = Array.from(
  cityCentreTable.matchAll(/(\S+) (\S+) (\S+)/g),
  ([, name, longitude, latitude]) => ({ name: name!, longitude: Number(longitude), latitude: Number(latitude) }),
)

/** Finds a city by its short or its full name, such as "杭州" or "杭州市". */
export const findCityByName = (name: string): CityCentre | undefined =>
  cityCentres.find((city) => name.startsWith(city.name))

/** Returns the city with the nearest centre, or undefined if that is too far away. */
export function findNearestCity({ longitude, latitude }: Place): CityCentre | undefined {
  const narrowing = Math.cos((latitude * Math.PI) / 180)
  const distance = (city: Place) => Math.hypot((city.longitude - longitude) * narrowing, city.latitude - latitude)
  const nearest = cityCentres.reduce((one, other) => (distance(other) < distance(one) ? other : one))
  return distance(nearest) < REACH ? nearest : undefined
}

/** Returns the city in which the phone is. Null if its position is unknown or far from all known cities. */
export function locateCity(): Promise<string | null> {
  return new Promise((resolve) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(findNearestCity(coords)?.name ?? null),
      () => resolve(null),
      { timeout: 20_000, maximumAge: 600_000 },
    )
  })
}
