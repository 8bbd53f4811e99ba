export const SETTINGS_PATH = '/settings.json'
/** In ms. If the server takes longer, the last known settings are used. */
const WITHIN = 1000

/** Whether the response is JSON. While the server is out of reach, a network's login page may come in its place. */
const isReadable = (answer: Response) =>
  answer
    .clone()
    .json()
    .then(
      () => true,
      () => false,
    )

/**
 * The last known settings: those in the browser's own cache, or else those stored with the application. No page can
 * change the browser's cache; changed settings could send all logins to another server.
 */
async function lastSettings(cache: Cache): Promise<Response | undefined> {
  const own = await fetch(SETTINGS_PATH, { cache: 'only-if-cached', mode: 'same-origin' }).catch(() => null)
  return own?.ok && (await isReadable(own)) ? own : cache.match(SETTINGS_PATH)
}

/**
 * Returns the server's settings, or the last known ones if it is slow or out of reach. Changes that come late are used
 * the next time.
 */
export async function fetchSettings(cache: Cache): Promise<Response> {
  const kept = await lastSettings(cache)
  const fresh = fetch(SETTINGS_PATH, { cache: 'no-cache' }).then(async (answer) => {
    if (!answer.ok || !(await isReadable(answer))) throw new Error(`The server sent no settings: ${answer.status}`)
    await cache.put(SETTINGS_PATH, answer.clone())
    return answer
  })
  if (!kept) return fresh
  const late = new Promise<Response>((resolve) => setTimeout(() => resolve(kept), WITHIN))
  return Promise.race([fresh, late]).catch(() => kept)
}
