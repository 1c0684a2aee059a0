import icons, { type IconNodes } from 'virtual:used-icons'
import { createElement } from 'react'
import type { SampleGroup } from './sample.ts'
import styles from './iconSamples.module.css'

/** Groups by the icons' names; the first that fits takes an icon. */
const groups: readonly (readonly [group: string, names: RegExp])[] = [
  ['Alert', /^(Alert|Exclamation)/],
  ['Toggle', /^(Square|Star|Eye|Toggle|CircleCheck)/],
  ['Notification', /^(Message|Bell|Info|Help|Lifebuoy)/],
  ['Communication', /^(Mail|Phone|Qrcode|Barcode|Scan)/],
  ['Player', /^(Player|Volume|Microphone|Video)/],
  ['Image', /^(Camera|Photo|Palette)/],
  ['File', /^(File|Folder|Paperclip|Download|Upload|Cloud)/],
  [
    'Editor',
    /^(Bold|Italic|Underline|Strikethrough|Subscript|Superscript|Align|Indent|ListNumbers|TextColor|Highlight|ClearFormatting|Chart)/,
  ],
  ['Content', /^(Plus|Minus|Copy|Pencil|Trash|X$|Clear|Link|Filter|Table|List)/],
  ['Device', /^(Wifi|Battery|Gps|Bluetooth|Clock|Calendar)/],
  ['Hardware', /^(Printer|Device|Calculator|CashRegister|Keyboard|Pointer)/],
  ['Maps', /^(Map|Building|Current|Navigation|Truck|Home)/],
  ['Navigation', /^(Chevron|Arrow|Menu|Refresh|Adjustments|Grip|Dots|External|Log)/],
  ['Social', /^(User|Users|Share|World|Mood)/],
  ['Action', /./],
]

const groupOf = (name: string) => groups.find(([, names]) => names.test(name))![0]

const names = [
  'Action',
  'Alert',
  'Player',
  'Communication',
  'Content',
  'Device',
  'Editor',
  'File',
  'Hardware',
  'Image',
  'Maps',
  'Navigation',
  'Notification',
  'Social',
  'Toggle',
]

/** The icons that the product uses, one group a page. */
export const iconSamples: SampleGroup = Object.fromEntries(
  names.map((group) => [group, { title: group, component: 'icons in use', Content: () => <Sheet group={group} /> }]),
)

function Sheet({ group }: { group: string }) {
  const shown = Object.entries(icons).filter(([name]) => groupOf(name) === group)
  if (!shown.length) return <p>No screen uses an icon of this group yet.</p>
  return (
    <ul className={styles.sheet}>
      {shown.map(([name, nodes]) => (
        <li key={name}>
          <Picture name={name} nodes={nodes} />
          Icon{name}
        </li>
      ))}
    </ul>
  )
}

function Picture({ name, nodes }: { name: string; nodes: IconNodes }) {
  const ink = name.endsWith('Filled')
    ? { fill: 'currentColor' }
    : ({
        fill: 'none',
        stroke: 'currentColor',
        strokeWidth: 1.6,
        strokeLinecap: 'round',
        strokeLinejoin: 'round',
      } as const)
  return (
    <svg viewBox="0 0 24 24" width={40} height={40} {...ink} aria-hidden>
      {nodes.map(([tag, attributes]) => createElement(tag, attributes))}
    </svg>
  )
}
