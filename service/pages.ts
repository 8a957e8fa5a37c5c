import files from '@fastify/static'
import { resolve } from 'node:path'
import type { Service } from './server'

/** Serves the built pages beside the service's own addresses. */
export function servePages(app: Service, folder: string): void {
  app.register(files, {
    root: resolve(folder),
    cacheControl: false,
    setHeaders(reply, path) {
      // The names of built files change with their content; pages, settings and version keep theirs.
      const built = /[/\\]assets[/\\]/.test(path)
      reply.setHeader('Cache-Control', built ? 'public, max-age=31536000, immutable' : 'no-cache')
    },
  })
}

/** Serves the pages from their sources and renews them in the browser with every change. */
export async function serveSources(app: Service): Promise<void> {
  const { createServer } = await import('vite')
  const vite = await createServer({
    appType: 'mpa',
    server: { middlewareMode: true, hmr: { server: app.server }, watch: { ignored: ['**/tmp/**'] } },
  })
  app.get('/*', (request, reply) => {
    reply.hijack()
    vite.middlewares(request.raw, reply.raw)
  })
  app.addHook('onClose', () => vite.close())
}
