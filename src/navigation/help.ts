import { openOutside } from '@/core/device/files'

declare module '@/core/config' {
  interface DeploymentConfiguration {
    /** Where people find help; without it none is offered. */
    helpSiteUrl?: string
  }
}

export const hasHelp = () => !!APP_CONFIG.helpSiteUrl

export const openHelp = () => openOutside(APP_CONFIG.helpSiteUrl!)
