import { expect, it } from 'vitest'
import { buildPage, screenOfPage } from './buildPage.ts'
import { registerFamily, registerModules } from './registry.ts'
import { Screen } from './screen.ts'

class Entry extends Screen {
  readonly is: string = 'family'
}
class OwnEntry extends Screen {
  readonly is: string = 'own'
}
const page = (name: string) => async () => ({ default: name })
const context = { path: '/', params: {}, keys: [] }

registerModules(
  { './partials/user/UserEntryView.tsx': page('user/User'), './partials/core/UserEntryView.tsx': page('core/User') },
  {
    './screens/masterdata/UserEntryCtrl.ts': async () => ({ default: OwnEntry }),
  },
)
registerFamily((name) => {
  const member = /^(?:core\/)?(\w+)Entry(?:View|Ctrl)$/.exec(name)?.[1]
  return member ? { member, load: async () => ({ default: name.endsWith('Ctrl') ? Entry : 'family page' }) } : undefined
})

it.each([
  ['partials/core/UserEntryView', 'UserEntryCtrl', 'core/User', 'own'],
  ['user/UserEntryView', 'UserEntryCtrl', 'user/User', 'own'],
  ['core/BankEntryView', 'BankEntryCtrl', 'family page', 'family'],
])('finds %s and %s', async (path, screenName, Page, is) => {
  const built = await buildPage(path, screenName, context)
  expect(built).toMatchObject({ Page, screen: { is } })
})

it('tells a family screen whom it stands for, and fails for what is not there', async () => {
  expect((await buildPage('core/BankEntryView', 'BankEntryCtrl', context)).screen.context.member).toBe('Bank')
  await expect(buildPage('core/BankEntryView', 'BankCtrl', context)).rejects.toThrow('BankCtrl')
  // Another folder's page of the same name is another page.
  await expect(buildPage('hr/UserEntryView', 'UserEntryCtrl', context)).rejects.toThrow('hr/UserEntryView')
})

it.each([
  ['AddCompanyModalView', 'AddCompanyModalCtrl'],
  ['core/BankModalEntryView', 'BankEntryCtrl'],
  ['hr/EmployeeWorkScheduleModal', 'EmployeeWorkScheduleModalCtrl'],
])('knows the screen of the modal page %s', (path, screen) => expect(screenOfPage(path)).toBe(screen))
