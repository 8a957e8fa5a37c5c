/*
 * Shows the hosted sign-in if the feature `getMock` is on, and otherwise hands over to the
 * ordinary sign-in page. The device is prepared before anything is mounted, while branding and
 * push messages may come later.
 */
import { checkFeature } from '@/core/config'
import { startPush } from '@/core/device/push'
import { prepareDevice } from '@/core/device/start'
import { pages } from '@/core/pages'
import { defineHostedLogin } from '@/elements/hostedLogin/element'
import { loadBranding } from '@/shared/application/branding/branding'
import { application } from '@/ui/app'
import HostedPage from './HostedPage.vue'

if (checkFeature('getMock')) {
  document.title = APP_CONFIG.title
  await prepareDevice()
  void loadBranding()
  // Messages that arrive here are kept for the main page.
  void startPush()
  defineHostedLogin()
  application(HostedPage).mount('#app')
} else {
  pages.open('signIn')
}
