/**
 * The two demo pages speak with outside services. Their keys must not be built into the scripts that every phone
 * downloads: a deployment that has the demos serves them in a file beside the page, as `.env.example` describes.
 */
export interface DemoServices {
  map?: { client: string; key: string; securityCode: string }
  speech?: { client: string; appId: string; secretId: string; secretKey: string }
}
export type Service<Name extends keyof DemoServices> = NonNullable<DemoServices[Name]>

/** What a service needs, its client loaded. Null: this deployment does not have it. Rejects where that can't be told. */
export async function openService<Name extends keyof DemoServices>(name: Name): Promise<Service<Name> | null> {
  const response = await fetch('./static/demos.json', { cache: 'no-store' })
  if (response.status >= 500) throw new Error('no answer')
  // Many servers answer with the page itself where there is no file.
  const services: DemoServices | null = response.ok ? await response.json().catch(() => null) : null
  const service = services?.[name]
  if (!service) return null
  await loadClient(service.client)
  return service as Service<Name>
}

const loaded = new Set<string>()

function loadClient(address: string): Promise<void> {
  if (loaded.has(address)) return Promise.resolve()
  const script = document.createElement('script')
  script.src = address
  return new Promise((resolve, reject) => {
    script.addEventListener('load', () => {
      loaded.add(address)
      resolve()
    })
    script.addEventListener('error', () => {
      script.remove()
      reject(new Error('the client of a service could not be loaded'))
    })
    document.head.append(script)
  })
}
