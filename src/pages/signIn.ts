/*
 * Starts the sign-in page: the awaited preparation of the device holds back all steps after it,
 * while branding, location and push run on unawaited and don't delay the mounting at the end.
 */
import { locateIfAllowed } from '@/core/device/location'
import { startPush } from '@/core/device/push'
import { prepareDevice } from '@/core/device/start'
import { connectRemoteFlags } from '@/core/features'
import { holdSession } from '@/core/session'
import { loadBranding } from '@/shared/application/branding/branding'
import SignInPage from '@/sign-in/SignInPage.vue'
import { application } from '@/ui/app'

document.title = APP_CONFIG.title
await prepareDevice()
holdSession()
connectRemoteFlags()
void loadBranding()
void locateIfAllowed()
// Messages that arrive here are kept for the main page.
void startPush()
application(SignInPage).mount('#app')
