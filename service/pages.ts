import files from '@fastify/static'
import { resolve, sep } from 'node:path'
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
  // Only this project's own: it may itself lie in a folder of that name.
  const temporary = resolve('tmp') + sep
  const vite = await createServer({
    appType: 'mpa',
    server: {
      middlewareMode: true,
      hmr: { server: app.server },
      watch: { ignored: (path) => path.startsWith(temporary) },
    },
  })
  app.get('/*', (request, reply) => {
    reply.hijack()
    vite.middlewares(request.raw, reply.raw)
  })
  // The open pages of people hold the server until their connection to this ends.
  app.addHook('preClose', () => vite.close())
}
