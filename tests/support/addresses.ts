import type { Service } from '../../service/server'

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'

/** Every address that the service knows, from the tree that it prints of them. */
export function addresses(app: Service): [method: Method, path: string][] {
  const above: string[] = []
  return app
    .printRoutes({ commonPrefix: false })
    .split('\n')
    .flatMap((line) => {
      const [, indent = '', end = '', methods = ''] = /^([│ ]*)[├└]── (\S+)(?: \((.+)\))?$/.exec(line) ?? []
      above.splice(indent.length / 4, Infinity, end)
      const own = methods.split(', ').filter((method) => method && method !== 'HEAD') as Method[]
      return own.map((method): [Method, string] => [method, above.join('')])
    })
}
