const loading = new WeakMap<HTMLScriptElement, Promise<HTMLScriptElement>>()

function addScript(address: string): Promise<HTMLScriptElement> {
  const script = document.createElement('script')
  const loaded = new Promise<HTMLScriptElement>((resolve, reject) => {
    script.onload = () => resolve(script)
    script.onerror = (error) => {
      // Removes the failed script: the next call would take it for a loaded one.
      script.remove()
      reject(error instanceof Event ? new Error(`${address} 加载失败`, { cause: error }) : error)
    }
  })
  loading.set(script, loaded)
  script.src = address
  document.head.append(script)
  return loaded
}

/** Returns the page's script with this address. A missing one is added if `load` is set; otherwise returns null. */
export async function hasScript(address: string, load = false): Promise<HTMLScriptElement | null> {
  const script = [...document.scripts].find((each) => each.src === address || each.getAttribute('src') === address)
  if (script) return loading.get(script) ?? script
  return load ? addScript(address) : null
}
