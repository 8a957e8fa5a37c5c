import { keys } from '@/core/keys'
import { hostReachable } from '@/core/network'
import { spinner } from '@/core/spinner'
import { downloadConfiguration } from '@/shared/download/download'
import { signOut } from '@/shared/session/signOut'
import { confirm, inform } from '@/ui/dialogs'

/** Tells whoever wants something of the server that it can't be reached. */
async function online(text: string): Promise<boolean> {
  const reachable = await hostReachable()
  if (!reachable) await inform({ title: 'You are offline', text })
  return reachable
}

export async function logOut(): Promise<void> {
  if (await online('Signing out needs a network. You are still signed in.')) {
    await spinner.during(() => signOut(), 'Signing out...')
  }
}

/** Fetches menus, rights, texts and lists anew. The page reads them when it opens. */
export async function manualSyncCall(): Promise<void> {
  if (!(await online('Updating needs a network. You can go on working with what is on this device.'))) return
  await spinner.during(downloadConfiguration, 'Downloading Data')
  location.reload()
}

export async function manualClearCache(): Promise<void> {
  const sure = await confirm({
    title: 'Clear the cache?',
    text: 'You will be signed out, and everything is downloaded anew when you sign in. Reports that wait to be sent stay on this device.',
    yes: 'Clear and sign out',
    no: 'Cancel',
  })
  if (!sure || !(await online('Clearing the cache needs a network. Nothing was cleared.'))) return
  await spinner.during(() => signOut({ clearCache: true }), 'Signing out...')
}

export const userName = () => keys.get('fullUsername')
