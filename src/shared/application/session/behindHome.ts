import { introduceUser } from '@/core/device/userServices'
import { logOnToStorage } from './storageLogon'

/** What goes on behind every page that may be somebody's home. */
export function beginBehindHome(): void {
  void introduceUser()
  void logOnToStorage()
}
