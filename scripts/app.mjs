// `npm run app`: makes the Android and iOS projects of the store app, or brings them up to date with the client.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildClient, buildService, installPackages, project, run } from './prepare.mjs'

const androidPermissions = [
  'ACCESS_NETWORK_STATE',
  'CAMERA',
  'READ_PHONE_STATE',
  'RECORD_AUDIO',
  'WRITE_EXTERNAL_STORAGE',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'BLUETOOTH',
  'BLUETOOTH_ADMIN',
  'BLUETOOTH_SCAN',
  'BLUETOOTH_CONNECT',
]

/** What iOS tells the user when the app asks. */
const iosReasons = {
  NSCameraUsageDescription: 'To scan codes and to take your photo when you clock in.',
  NSPhotoLibraryUsageDescription: 'To choose a picture for a record.',
  NSPhotoLibraryAddUsageDescription: 'To keep a copy of a photo that you take.',
  NSLocationWhenInUseUsageDescription: 'To note where you clock in and out.',
  NSLocationAlwaysAndWhenInUseUsageDescription: 'To note where you clock in and out.',
  NSMicrophoneUsageDescription: 'To search for products by speech.',
  NSSpeechRecognitionUsageDescription: 'To search for products by speech.',
  NSBluetoothAlwaysUsageDescription: 'To print receipts.',
}

installPackages()
buildService()
buildClient()
const node = findNode()

if (!existsSync(join(project, 'android'))) capacitor('add', 'android')
// The scanner's plug-in comes for CocoaPods only.
if (!existsSync(join(project, 'ios'))) capacitor('add', 'ios', '--packagemanager', 'CocoaPods')

complete(
  'android/app/src/main/AndroidManifest.xml',
  '</manifest>',
  androidPermissions.map((name) => [
    `permission.${name}"`,
    `<uses-permission android:name="android.permission.${name}" />`,
  ]),
)
complete(
  'ios/App/App/Info.plist',
  '</dict>',
  Object.entries(iosReasons).map(([key, reason]) => [key, `<key>${key}</key><string>${reason}</string>`]),
)
// The oldest iOS that the scanner runs on.
change('ios/App/Podfile', (text) => text.replace("platform :ios, '15.0'", "platform :ios, '15.5'"))
change('ios/App/App.xcodeproj/project.pbxproj', (text) => text.replaceAll('TARGET = 15.0;', 'TARGET = 15.5;'))

capacitor('sync')
console.log('Open android/ in Android Studio, or ios/App/App.xcworkspace in Xcode.')

function capacitor(...args) {
  run(node, ['node_modules/@capacitor/cli/bin/capacitor', ...args], { shell: false })
}

/** Capacitor's tool wants Node 22; where an older one runs, that one is fetched for this command alone. */
function findNode() {
  if (Number.parseInt(process.versions.node, 10) >= 22) return process.execPath
  const folder = join(project, '.cache', 'node22')
  mkdirSync(folder, { recursive: true })
  const wanted = { private: true, dependencies: { node: '22' }, allowScripts: { node: true } }
  writeFileSync(join(folder, 'package.json'), JSON.stringify(wanted))
  run('npm', ['install', '--no-fund', '--no-audit', '--loglevel=error'], { cwd: folder })
  return join(folder, 'node_modules', 'node', 'bin', 'node')
}

/** Puts each line whose mark a file lacks before the file's last end tag. */
function complete(file, endTag, lines) {
  change(file, (text) => {
    const missing = lines.filter(([mark]) => !text.includes(mark)).map(([, line]) => `    ${line}\n`)
    const end = text.lastIndexOf(endTag)
    return text.slice(0, end) + missing.join('') + text.slice(end)
  })
}

function change(file, next) {
  const path = join(project, file)
  writeFileSync(path, next(readFileSync(path, 'utf8')))
}
