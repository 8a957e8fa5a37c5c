import { defineElement } from '../customElement'

export const defineHostedLogin = () => defineElement('cognito-login-page', () => import('./HostedLogin.vue'))
