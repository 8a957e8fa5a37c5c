import { failureText } from '@/core/failure'
import { hostReachable } from '@/core/network'
import { inTime } from '@/core/patience'
import { spinner } from '@/core/spinner'
import { downloadConfiguration } from '@/shared/device/download/download'
import { outbox } from '@/shared/device/outbox/outbox'
import { atReport, resolveHome } from '@/shared/application/navigation/home'
import { router } from '@/shared/application/navigation/router'
import { signOut } from '@/shared/application/session/signOut'
import { confirm, inform } from '@/ui/dialogs'

/** Tells whoever wants something of the server that it can't be reached. */
async function online(text: string): Promise<boolean> {
  const reachable = await spinner.during(hostReachable)
  if (!reachable) await inform({ title: 'You are offline', text })
  return reachable
}

export async function logOut(): Promise<void> {
  if (!(await online('Signing out needs a network. You are still signed in.'))) return
  if (!(await closesReport())) return
  if (await leavesReports('Sign out')) return
  await signOutOrSay()
}

/** Nobody goes away from a device in the belief that they are signed out. */
async function signOutOrSay(options?: { clearCache: boolean }): Promise<void> {
  await spinner
    .during(() => signOut(options), 'Signing out...')
    .catch(async (failure) => {
      await inform({ title: 'You are still signed in', text: failureText(failure) })
    })
}

/** Fetches menus, rights, texts and lists anew. The page reads them when it opens. */
export async function manualSyncCall(): Promise<void> {
  if (!(await online('Updating needs a network. You can go on working with what is on this device.'))) return
  const download = spinner.during(downloadConfiguration, 'Downloading Data').then(() => true)
  if (!(await inTime(download))) {
    // By now they do something else.
    await download
    const text = 'The update has arrived. It is shown once the page has opened again.'
    if (!(await confirm({ text, yes: 'Open it now', no: 'Later' }))) return
  }
  location.reload()
}

export async function manualClearCache(): Promise<void> {
  const sure = await confirm({
    title: 'Clear the cache?',
    text: 'You will be signed out, and everything is downloaded again when you next sign in. Reports waiting to be sent stay on this device.',
    yes: 'Clear and sign out',
    no: 'Cancel',
  })
  if (!sure || !(await online('Clearing the cache needs a network. Nothing was cleared.'))) return
  if (!(await closesReport())) return
  if (await leavesReports('Clear and sign out')) return
  await signOutOrSay({ clearCache: true })
}

/** Whoever is in the middle of a report says first what becomes of it, as on any other way out of its form. */
async function closesReport(): Promise<boolean> {
  return !atReport() || !(await router.push(resolveHome()))
}

/** Sends what waits first. Whoever would leave unsent reports or files behind on the device has to know. */
async function leavesReports(yes: string): Promise<boolean> {
  const sending = outbox.flush('resend').then(({ uploads }) => uploads)
  await spinner.during(() => inTime(sending), 'Sending your reports...')
  const { reports, files, refusals } = outbox.state
  if (!reports && !files) return false
  const [count, what] = reports ? [reports, 'report'] : [files, 'file']
  const [stay, them] = count === 1 ? ['It stays', 'it'] : ['They stay', 'them']
  // What the server refused doesn't go by itself.
  const next =
    refusals.length === count
      ? `until you have corrected ${them}`
      : 'and will be sent when you sign in here again'
  return !(await confirm({
    title: count === 1 ? `1 ${what} has not been sent` : `${count} ${what}s have not been sent`,
    text: `${stay} on this device ${next}.`,
    yes,
    no: 'Cancel',
  }))
}
