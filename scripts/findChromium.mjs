import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const places = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

/** Path of a Chromium for the journeys. Installs Debian's where that is possible, else says what to install. */
export function findChromium() {
  const found = search()
  if (found) return found
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    console.log('Installing Chromium …')
    const install = 'apt-get install -y -qq chromium chromium-headless-shell'
    spawnSync('sh', ['-c', `apt-get update -qq && DEBIAN_FRONTEND=noninteractive ${install}`], {
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    const installed = search()
    if (installed) return installed
  }
  console.error('The journeys need a browser: install Chromium, or set CHROMIUM to the path of one.')
  return undefined
}

function search() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  return findCommand(names) ?? places.find((path) => existsSync(path))
}

const findCommand = (names) =>
  names.map((name) => spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).stdout?.trim()).find(Boolean)

/** Debian's Chromium without windows of its own, where it is installed: it does the same work in less time. */
export const findHeadlessChromium = () => (process.env.CHROMIUM ? undefined : findCommand(['chromium-headless-shell']))
