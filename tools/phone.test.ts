/*
 * Runs the phone script as a program of its own on a small made-up Android project in a temporary
 * folder, twice in a row: first without a configuration, then with one. The second run works on
 * the files that the first one left, which shows that repeating it adds nothing twice.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from './temporary'

const project = temporaryFolder()
const write = (file: string, text: string) => {
  mkdirSync(join(project, file, '..'), { recursive: true })
  writeFileSync(join(project, file), text)
}
const read = (file: string) => readFileSync(join(project, file), 'utf8')
/**
 * This environment replaces the machine's own, so an APPCONFIG set there can't change the outcome.
 */
const prepare = (platform: string, settings = '') =>
  spawnSync(process.execPath, ['tools/phone.mjs'], {
    encoding: 'utf8',
    env: { CAPACITOR_ROOT_DIR: project, CAPACITOR_PLATFORM_NAME: platform, APPCONFIG: settings },
  })

test('a phone project asks for what it needs, backs nothing up and knows its servers, however often it is renewed', () => {
  const main = 'android/app/src/main'
  const manifest = `${main}/AndroidManifest.xml`
  const pages = `${main}/assets/public/appconfig.js`
  write(manifest, '<application\n android:allowBackup="true">\n</application>\n<!-- Permissions -->\n')
  // Its content doesn't matter: writing it creates `res/xml`, into which the script writes without
  // making the folder.
  write(`${main}/res/xml/file_paths.xml`, '')
  write(pages, "apiURL: new URL('api/', document.baseURI).href")
  expect(prepare('android')).toMatchObject({ status: 1, stderr: expect.stringContaining('APPCONFIG') })

  write('ours.js', "apiURL: 'https://reports.example.org/api/'")
  expect(prepare('android', join(project, 'ours.js'))).toMatchObject({ status: 0, stderr: '' })
  expect(read(pages)).toContain('reports.example.org')
  expect(read(manifest)).toContain('android:allowBackup="false"')
  // Both runs asked for the camera, but the second found the line there.
  expect(read(manifest).match(/permission\.CAMERA/g)).toHaveLength(1)
})
