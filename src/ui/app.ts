import '@fontsource-variable/inter'
import 'quasar/dist/quasar.css'
import './waiting.css'
import './theme.css'
import './controls.css'
import './surfaces.css'
import { symRoundedClose, symRoundedKeyboardArrowDown } from '@quasar/extras/material-symbols-rounded'
import { Platform, Quasar } from 'quasar'
import icons from 'quasar/icon-set/svg-material-symbols-rounded'
import lang from 'quasar/lang/en-GB'
import { createApp, h, type App, type Component } from 'vue'
import { followLetters } from './letters'
import { moveInMenu } from './menus'
import { tellFailure } from './notices'
import PageLayers from './PageLayers.vue'

// A page doesn't wait for its styles, but nothing can be shown without them. See tools/firstSight.ts.
const sheets = [...document.querySelectorAll<HTMLLinkElement>('link[data-late]')]
const arrival = (link: HTMLLinkElement) =>
  new Promise((come) => ['load', 'error'].forEach((end) => link.addEventListener(end, come)))
await Promise.all(sheets.map((link) => link.sheet ?? arrival(link)))
for (const link of sheets) link.media = 'all'

const iconSet = {
  ...icons,
  arrow: { ...icons.arrow, dropdown: symRoundedKeyboardArrowDown },
  chip: { ...icons.chip, remove: symRoundedClose },
  field: { ...icons.field, clear: symRoundedClose },
}

/** An application with our look; pages add what they need and mount it. On a guest's page, its own faults aren't ours. */
export function application(root: Component, { guest = false } = {}): App {
  const app = createApp({ render: () => [h(root), h(PageLayers)] })
  // The back button of a phone is ours wherever the kit has nothing open.
  app.use(Quasar, { lang, iconSet, config: { capacitor: { backButtonExit: '*' } } })
  // Without this it keeps the focus in a dialog, and hears the Escape key, only where there is no touch.
  Platform.is.desktop = true
  addEventListener('keydown', moveInMenu)
  followLetters()
  // A failure that no screen handled is still told to whoever caused it.
  app.config.errorHandler = tellFailure
  if (!guest) addEventListener('unhandledrejection', (event) => tellFailure(event.reason))
  return app
}
