// For pages outside the application: brings the elements of our library, with their look. Such a page loads its
// appconfig.js first; the elements ask the servers named there, for whoever is signed in at this address.
import { configuration } from '@/core/configuration'
import { forgetEarlierSession } from '@/core/lastSession'
import { registerElements } from './registerElements'

const styleSheets = () => [...document.querySelectorAll('link[rel=stylesheet]')]

const own = styleSheets()
// Loaded like this a script brings its style sheets along. They go first, so that the page keeps its own look.
const { application } = await import('@/ui/app')
document.head.prepend(...styleSheets().filter((sheet) => !own.includes(sheet)))
await forgetEarlierSession()
await configuration.load()
// Questions, messages and menus of the elements lie over the page.
const layers = document.body.appendChild(document.createElement('div'))
layers.setAttribute('qn-look', 'own')
application(() => null, { guest: true }).mount(layers)
registerElements()
