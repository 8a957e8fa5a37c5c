import { afterAll, afterEach, inject } from 'vitest'
import { configure } from './device'
import { openHosted } from './hosts'
import { LocalService } from './localService'

// Before any module of the application is loaded, since these read the configuration at once.
export const service = await LocalService.start(() => openHosted(inject('hosts'), inject('pages')))
configure(service.url)
afterEach(() => service.calm())
afterAll(() => {
  // What a screen still waited for fails now, and Vitest no longer takes what is said about it.
  console.info = console.warn = () => {}
  return service.close()
})
