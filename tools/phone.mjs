// Brings into a phone project what Capacitor leaves out: permissions with their reasons, no backups of people's data,
// push messages, and the organisation's appconfig.js. Capacitor runs it after each copy of the pages.
import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Without a platform nothing is prepared, and an empty APPCONFIG counts as none.
 */
const { CAPACITOR_ROOT_DIR: root = '.', CAPACITOR_PLATFORM_NAME: platform, APPCONFIG: settings } = process.env

/**
 * iOS shows these sentences to people when it asks for the permission, so they are written for
 * them. Each becomes a key and a string in Info.plist.
 */
const reasons = {
  NSLocationWhenInUseUsageDescription:
    'Your position says where an incident happened, and where you are when you call for help.',
  NSCameraUsageDescription: 'Photos and videos are evidence in reports and notes.',
  NSMicrophoneUsageDescription: 'Videos for reports are recorded with sound.',
  NSPhotoLibraryUsageDescription: 'You can add photos that you took earlier.',
  NSPhotoLibraryAddUsageDescription: 'Photos of reports can be kept on this device.',
  NSFaceIDUsageDescription: 'You can sign in with your face or finger.',
}

const permissions = [
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'CAMERA',
  'RECORD_AUDIO',
  'POST_NOTIFICATIONS',
  'USE_BIOMETRIC',
]
/** What such permissions would otherwise demand of a device. */
const features = ['camera', 'location.gps', 'microphone']

/**
 * Lines for data_extraction_rules.xml, one for each kind of app data; they are used twice there,
 * for backups to the cloud and for moves to another device.
 */
const everything = ['root', 'file', 'database', 'sharedpref', 'external']
  .map((domain) => `    <exclude domain="${domain}" path="." />\n`)
  .join('')

const pushMessages = `
    func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        NotificationCenter.default.post(name: .capacitorDidRegisterForRemoteNotifications, object: deviceToken)
    }

    func application(_ application: UIApplication, didFailToRegisterForRemoteNotificationsWithError error: Error) {
        NotificationCenter.default.post(name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }
`
/**
 * Becomes the first thing that the app does at each start. `if var` is needed because setting the
 * values changes the URL, and `try?` lets the app start even if that fails.
 */
const noBackup = `
        if var library = FileManager.default.urls(for: .libraryDirectory, in: .userDomainMask).first {
            var values = URLResourceValues()
            values.isExcludedFromBackup = true
            try? library.setResourceValues(values)
        }`

/** Adds text behind a place in a file, unless it stands there already. */
function put(text, place, file) {
  // The whole text is looked for, so a second run finds it and leaves the file alone. New text
  // goes directly behind the first match of the place, so of several put there the last one stands
  // on top.
  const content = readFileSync(file, 'utf8')
  if (content.includes(text)) return
  // A project whose template lacks the place stops the run here, instead of going on without a
  // permission or a method.
  if (!content.includes(place)) throw new Error(`${file} has no place for: ${text.trim().split('\n')[0]}`)
  // As a function, the replacement is taken literally; in a plain string a `$` would have a
  // special meaning.
  writeFileSync(
    file,
    content.replace(place, () => place + text),
  )
}

/**
 * One method for each platform, under the name that Capacitor gives it. Each changes the project's
 * files and returns the folder that holds the copied pages.
 */
const projects = {
  android() {
    const main = join(root, 'android/app/src/main')
    const manifest = join(main, 'AndroidManifest.xml')
    for (const name of permissions) {
      put(
        `\n    <uses-permission android:name="android.permission.${name}" />`,
        '<!-- Permissions -->',
        manifest,
      )
    }
    for (const name of features) {
      const feature = `\n    <uses-feature android:name="android.hardware.${name}" android:required="false" />`
      put(feature, '<!-- Permissions -->', manifest)
    }
    // Written anew each time, unlike the files that `put` adds to. The manifest refers to it by
    // name further down.
    writeFileSync(
      join(main, 'res/xml/data_extraction_rules.xml'),
      `<data-extraction-rules>\n  <cloud-backup>\n${everything}  </cloud-backup>\n  <device-transfer>\n${everything}  </device-transfer>\n</data-extraction-rules>\n`,
    )
    const text = readFileSync(manifest, 'utf8')
    // Where the attribute is missing or already false, this changes nothing and raises no error.
    writeFileSync(manifest, text.replace('android:allowBackup="true"', 'android:allowBackup="false"'))
    put('\n        android:dataExtractionRules="@xml/data_extraction_rules"', '<application', manifest)
    return join(main, 'assets/public')
  },
  ios() {
    const app = join(root, 'ios/App/App')
    for (const [key, reason] of Object.entries(reasons)) {
      put(`\n\t<key>${key}</key>\n\t<string>${reason}</string>`, '<dict>', join(app, 'Info.plist'))
    }
    // The place includes its line break, so the methods start below the property, inside the
    // class.
    put(pushMessages, 'var window: UIWindow?\n', join(app, 'AppDelegate.swift'))
    put(
      noBackup,
      'launchOptions: [UIApplication.LaunchOptionsKey: Any]?) -> Bool {',
      join(app, 'AppDelegate.swift'),
    )
    return join(app, 'public')
  },
}

/**
 * A platform without a method here gives undefined, and then the rest is skipped too, as it is
 * when the pages' folder isn't there.
 */
const pages = projects[platform]?.()
if (pages && existsSync(pages)) {
  const config = join(pages, 'appconfig.js')
  if (settings) copyFileSync(settings, config)
  // Checked after the copy, so it is the file that the phone will get. Addresses made from the
  // page's own would lead back to the phone, where the pages lie.
  if (readFileSync(config, 'utf8').includes('document.baseURI')) {
    console.error(
      'A phone needs the full addresses of your servers: name your appconfig.js in the setting APPCONFIG.',
    )
    // Only sets the exit code: the changes to the project stay, and a later run with APPCONFIG
    // goes on from them.
    process.exitCode = 1
  }
}
