import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium, type Browser } from 'playwright-core'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

function onPath(): string | undefined {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find(existsSync)
}

/** The browser for journeys and pictures: the setting CHROMIUM, the machine's own, or Debian's, installed for it. */
export function findChromium(): string {
  const found = process.env.CHROMIUM || onPath() || (installDebians() && onPath())
  if (!found)
    throw new Error('This needs Chromium or Chrome: install one, or name it in the setting CHROMIUM.')
  return found
}

function installDebians(): boolean {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return false
  console.log('Installing Chromium …')
  for (const step of ['update -q', 'install -q -y chromium']) {
    const { status } = spawnSync('apt-get', step.split(' '), {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
    if (status !== 0) return false
  }
  return true
}

export function launchChromium(): Promise<Browser> {
  return chromium.launch({
    executablePath: findChromium(),
    // Chromium refuses to run as root inside its sandbox.
    chromiumSandbox: process.getuid?.() !== 0,
  })
}
