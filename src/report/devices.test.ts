/*
 * Plays random but repeatable histories of one incident that two devices and a colleague write
 * into, and checks after each delivery what the service has. `newDevice` gives each device its own
 * modules and database, `choices` picks the steps from a seed, and `check` compares the facts last
 * known with those now stored. What a device has entered is remembered in `said` and has to reach
 * the service once that device's save succeeds. At the end both devices save, so nothing may be
 * left waiting unnoticed.
 */
import { IDBFactory } from 'fake-indexeddb'
import { expect, it, vi } from 'vitest'
import { constanObject } from '@/core/addresses'
import { getUniqueId } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import type { ProductLine } from './model/parts/goods'
import type { Offender } from './model/parts/offenders'
import type { Wanted } from './wizard'

const RAVI = 'ravi.imlay@example.org'

/** A device that keeps for itself what is written on it. */
async function newDevice() {
  // The registry is emptied so that the imports below load fresh modules with their own state;
  // without it both devices would share one outbox. The database is replaced before these imports,
  // so that the modules of this device find theirs and not the other's.
  vi.resetModules()
  vi.stubGlobal('indexedDB', new IDBFactory())
  const { outbox } = await import('@/shared/device/outbox/outbox')
  const { layOver } = await import('./layOver')
  const { ReportWizard } = await import('./wizard')
  outbox.layOver = layOver
  const open = async (wanted: Wanted) => {
    const wizard = new ReportWizard(wanted)
    await wizard.opening.refresh()
    return wizard
  }
  const wizard = await open({ category: '1', outcome: '14', type: '101' })
  return { outbox, open, wizard, said: [] as string[] }
}

interface Sent {
  report_title: string
  comment?: { additionalComment: string }
  product: { allProduct: ProductLine[] }
  offender?: { offenderDetails: Offender[] }
}

/**
 * The id is one above the highest in the list: ids 1 and 3 give 4, and an empty list gives 1
 * because of the 0 in `Math.max`.
 */
const line = (lines: ProductLine[], name: string): ProductLine => ({
  id: Math.max(0, ...lines.map(({ id }) => id!)) + 1,
  ...{ key: name, rowType: 'save', incident_name: name, incident_unitValue: '10.00', incident_quantity: 1 },
})

/** The same in each run, and different for each seed. */
const choices = (seed: number) => {
  // A multiplicative generator: each number follows from the one before, and the products stay
  // small enough to be exact in a double. The result lies between 0 and 1, both excluded, so the
  // index stays within the list. A seed of 0 would stay 0 and pick the first entry forever; an
  // empty list gives undefined.
  const next = () => (seed = (seed * 48271) % 2147483647) / 2147483647
  return <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]
}

it.each([5, 7, 11, 18, 30, 38])(
  'nothing that two devices and a colleague write into one report is lost or comes back (%i)',
  async (seed) => {
    const pick = choices(seed * 7919)
    const story: string[] = []
    await signIn()
    const devices = [await newDevice(), await newDevice()]
    const { form } = devices[0].wizard
    form!.report.report_title = 'title 0'
    // In some runs the answer to the very first save is lost, so the device can't know from it
    // that the incident exists.
    if (pick([true, false])) service.loseNextAnswer('insertincident')
    await form!.save()
    const { id: incident } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
    // From here on the incident is no longer a draft. The second device, which had opened a new
    // report, leaves that one and opens this incident instead.
    service.store.run('UPDATE incidents SET status = 1 WHERE id = ?', [incident])
    devices[1].wizard.leave()
    devices[1].wizard = await devices[1].open({ incident })

    const sent = () =>
      JSON.parse(
        service.store.one<{ sent: string }>('SELECT sent FROM incidents WHERE id = ?', [incident])!.sent,
      ) as Sent
    // Flattens what was sent last into texts such as `title 3`, `goods 7` or `person 9`, so that
    // all kinds can be compared in the same way. The step number makes each entry unique, so a
    // text that returns after it had gone is an old state coming back.
    const facts = () => {
      const { report_title, comment, product, offender } = sent()
      const goods = product.allProduct.map(({ incident_name }) => String(incident_name))
      const people = offender?.offenderDetails.map(({ id_usr }) => `person ${id_usr}`) ?? []
      return [report_title, comment?.additionalComment ?? '', ...goods, ...people]
    }
    let known = facts()
    const seen = new Set<string>()
    const gone = new Set<string>()
    const takenOut = new Set<string>()
    const check = (what: string, said: string[] = []) => {
      const now = facts()
      story.push(`${what}: ${now.join()}`)
      const lost = known.filter((fact) => !now.includes(fact))
      // A title or comment may vanish at any time, as a newer one replaces it. Goods and people
      // may vanish only if a device took them out.
      const mayGo = (fact: string) => !/goods|person/.test(fact) || takenOut.has(fact)
      for (const fact of lost) if (fact) gone.add(fact)
      for (const fact of now) seen.add(fact)
      // `unsaid` accepts a fact that was stored at some time, even if it has since been replaced:
      // a title that the colleague overwrote did arrive. The story so far is the message of a
      // failure, which shows the steps that led to it.
      const wrong = {
        lost: lost.filter((fact) => !mayGo(fact)),
        back: now.filter((fact) => gone.has(fact)),
        twice: now.filter((fact, place) => now.indexOf(fact) < place),
        unsaid: said.filter((fact) => !seen.has(fact) && !takenOut.has(fact)),
      }
      expect(wrong, story.join('\n')).toEqual({ lost: [], back: [], twice: [], unsaid: [] })
      known = now
    }

    for (let step = 1; step <= 30; step++) {
      const device = pick(devices)
      const { report } = device.wizard.form!
      const say = (fact: string) => {
        const [kind] = fact.split(' ')
        // A new title or comment takes the place of the earlier one that was never sent: `title 3`
        // and then `title 8` leave only `title 8` to be expected. Goods and people add up.
        const isReplaced = (other: string) => /title|comment/.test(kind) && other.startsWith(kind)
        device.said = [...device.said.filter((other) => !isReplaced(other)), fact]
      }
      const save = async (how = '') => {
        await device.wizard.form!.save()
        // Only a save that reached the service is held to what the device entered; otherwise the
        // entries may still be waiting.
        const isSaved = device.wizard.form!.delivery?.result === 'saved'
        check(`${devices.indexOf(device)} saves ${how}`, isSaved ? device.said : [])
      }
      const offenders = (list: Offender[]) =>
        (report.offender = { ...report.offender!, offenderDetails: list })
      const colleague = async (change: object) => {
        // The colleague writes past the wizard and sends only the changed part, under a new
        // temporary id. The first account has to be signed in again before the devices go on.
        const own = { incidentId: incident, incidentTempId: getUniqueId(), insertType: 'submit' }
        await signIn(RAVI)
        const data = [{ ...own, ...change }]
        await webRequestObject.postRequestJSON(
          'POST',
          constanObject.INSERT_INCIDENT_REPORT,
          { data },
          'report',
        )
        await signIn()
        check(`colleague ${Object.keys(change).join()}`)
      }
      await pick([
        () => say((report.report_title = `title ${step}`)),
        () => say((report.comment = { additionalComment: `comment ${step}` }).additionalComment),
        () => {
          report.products = [line(report.products, `goods ${step}`), ...report.products]
          say(`goods ${step}`)
        },
        () => {
          // With an empty list `taken` is undefined, and the filter then keeps everything.
          const taken = pick(report.products)
          if (taken) takenOut.add(String(taken.incident_name))
          report.products = report.products.filter((one) => one !== taken)
        },
        () => {
          offenders([...report.offenders, { id_usr: step }])
          say(`person ${step}`)
        },
        () => {
          const taken = pick(report.offenders)
          if (taken) takenOut.add(`person ${taken.id_usr}`)
          offenders(report.offenders.filter((one) => one !== taken))
        },
        save,
        save,
        async () => {
          cutOff()
          await save('without a network')
          await reconnect()
        },
        async () => {
          service.loseNextAnswer('insertincident')
          await save('lost')
          service.calm()
        },
        async () => {
          await device.outbox.flush('resend')
          check('what waits goes out')
        },
        async () => {
          // `said` is kept when the wizard is replaced, so entries that were not yet sent must
          // survive the reopening and arrive with a later save.
          device.wizard.leave()
          device.wizard = await device.open({ incident, reopened: true })
          story.push(`${devices.indexOf(device)} opens it again`)
        },
        () => colleague({ report_title: `title ${step}` }),
        () => colleague({ comment: { additionalComment: `comment ${step}` } }),
        () => {
          // Adds to the list that the service has now, so the other goods go back with it and none
          // counts as lost.
          const { allProduct, ...others } = sent().product
          return colleague({
            product: { allProduct: [line(allProduct, `goods ${step}`), ...allProduct], ...others },
          })
        },
        () => {
          const { offenderDetails = [] } = sent().offender ?? {}
          return colleague({ offender: { offenderDetails: [...offenderDetails, { id_usr: step }] } })
        },
      ])()
    }
    for (const { wizard, said } of devices) {
      await wizard.form!.save()
      check('the end', said)
      expect(wizard.form!.delivery?.result).toBe('saved')
      wizard.leave()
    }
  },
)
