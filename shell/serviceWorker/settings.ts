export const SETTINGS = '/settings.json'
/** In ms. */
const WITHIN = 1000

/** Where the server is out of reach, a page may answer in its place, as if all were well. */
const isReadable = (answer: Response) =>
  answer
    .clone()
    .json()
    .then(
      () => true,
      () => false,
    )

/**
 * Whoever changed the settings could send everybody's login elsewhere. The copy that the browser itself keeps can't be
 * written by any page; where it has kept none, the package's own has to do.
 */
async function lastSettings(cache: Cache): Promise<Response | undefined> {
  const own = await fetch(SETTINGS, { cache: 'only-if-cached', mode: 'same-origin' }).catch(() => null)
  return own?.ok && (await isReadable(own)) ? own : cache.match(SETTINGS)
}

/** An installation may have changed them. Where the network is bad the last ones hold, and new ones the next time. */
export async function settings(cache: Cache): Promise<Response> {
  const kept = await lastSettings(cache)
  const fresh = fetch(SETTINGS, { cache: 'no-cache' }).then(async (answer) => {
    if (!answer.ok || !(await isReadable(answer))) throw new Error(`The server sent no settings: ${answer.status}`)
    await cache.put(SETTINGS, answer.clone())
    return answer
  })
  if (!kept) return fresh
  const late = new Promise<Response>((resolve) => setTimeout(() => resolve(kept), WITHIN))
  return Promise.race([fresh, late]).catch(() => kept)
}
