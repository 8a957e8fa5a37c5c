import { getNotificationCount } from './counts'
import { alerts } from './feeds'

/**
 * Asks whether anything is new, without being told. The alerts come, too: one that was closed makes up in number for a new
 * one. Closing one asks for the number alone, or that would never end.
 */
export function askForNews(): void {
  void getNotificationCount()
  void alerts.renew()
}
