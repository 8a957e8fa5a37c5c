import { readdirSync, readFileSync } from 'node:fs'
import { settings } from '../data/fixed/settings'
import { Refusal } from '../refusal'
import { open, originOf, type Service } from '../server'
import { labelsIn, languagePack } from './configuration/labels'

const folder = new URL('../data/pictures/', import.meta.url)
const pictures = new Map(readdirSync(folder).map((name) => [name, readFileSync(new URL(name, folder))]))

/** Browsers and phone systems that are too old, each with the notice that is shown in them. */
const outdated = (packagename: string, version: number, name: string, link: string) => ({
  packagename,
  version,
  icon: '',
  name,
  message: `Please update ${name} to version ${version} or newer.`,
  link,
})

const supported = {
  broswer: [
    outdated('Chrome', 112, 'Chrome', 'https://www.google.com/chrome/'),
    outdated('Edge', 112, 'Edge', 'https://www.microsoft.com/edge'),
    outdated('Firefox', 117, 'Firefox', 'https://www.mozilla.org/firefox/'),
    outdated('Safari', 16, 'Safari', 'https://support.apple.com/safari'),
  ],
  mobile: [outdated('iOS', 16, 'iOS', 'https://support.apple.com/ios')],
}

/** What pages ask for before anybody signed in. */
export default function routes(app: Service): void {
  app.get('/api/status', open, async () => ({ status: 'ok' }))

  app.get('/api/v1/getAppIcons', open, async (request) => {
    const picture = (name: string) => `${originOf(request)}/api/v1/pictures/${name}.svg`
    return {
      client: picture('logo'),
      parnter: picture('pellmoor'),
      partner_white: picture('logo'),
      login_process: 1,
      gmapKey: '',
    }
  })
  app.get('/api/v1/pictures/:name', open, async (request, reply) => {
    const picture = pictures.get((request.params as { name: string }).name)
    if (!picture) throw new Refusal(404, 'There is no such picture.')
    return reply.type('image/svg+xml').header('Cache-Control', 'max-age=86400').send(picture)
  })

  // Pages have their own look; an organisation that wants another one sends its rules here.
  for (const path of ['getDynamicTheme', 'getPrintCss']) {
    app.get(`/api/v1/${path}`, open, async (_request, reply) =>
      reply.type('text/css; charset=utf-8').send(''),
    )
  }

  app.get('/api/v1/getSupportedPlatform', open, async () => supported)
  app.get('/api/v1/language_pack', open, async () => languagePack)
  app.post('/api/v1/updateLoginPageLabel', open, async ({ input }) => {
    const { app_common } = labelsIn(String(input.name ?? ''))
    return { app_common }
  })

  /** The remote flag service: which of the asked switches are on for an organisation. */
  app.get('/flags', open, async ({ input }) => {
    const on = settings[Number(input.orgid)]?.remoteFlags ?? []
    const asked = String(input.flags ?? '')
      .split(',')
      .filter(Boolean)
    return Object.fromEntries(asked.map((flag) => [flag, on.includes(flag)]))
  })
}
