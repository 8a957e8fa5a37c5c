/*
 * Builds two messages as functions, so `label` is asked at each call.
 */
import { label } from '@/core/labels'

export const offlineText = () =>
  label('app_common', 2157, 'No connection to the server. Please try again when you are online.')

export const changedText = () => label('app_common', 3731, 'Success! Password has been changed.')
