import { expect, it, vi } from 'vitest'
import { templateRoute } from '../../../common/actions/admin/exportTemplate.ts'
import { isHeldBySave } from '../../core/leaving.ts'
import type { ScreenClass } from '../../core/registry.ts'
import { observeScreen } from '../../core/screen.ts'
import { noteEdit } from '../../forms/edits.ts'
import { withRealService } from '../../testing/withRealService.ts'
import DefaultPrinterCtrl from '../pos/printers/DefaultPrinterCtrl.ts'
import ExportTemplateHeaderEntryCtrl from './ExportTemplateHeaderEntryCtrl.ts'
import MyProfileCtrl from './MyProfileCtrl.ts'
import RoleAuthorizationEntryCtrl from './RoleAuthorizationEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

async function open<Class extends ScreenClass>(Ctrl: Class, path: string, params: Record<string, string> = {}) {
  const screen = observeScreen(new Ctrl({ path, params, keys: Object.keys(params) }))
  await screen.open()
  return screen as InstanceType<Class>
}

const forms: Record<string, () => Promise<() => Promise<void>>> = {
  async profile() {
    const screen = await open(MyProfileCtrl, '/MyProfile')
    return () => screen.update()
  },
  async role() {
    const params = { role_no: '2', role_name1: 'Sales' }
    const screen = await open(RoleAuthorizationEntryCtrl, '/SetupUtilities/UserSetup/RoleAuthorization', params)
    const { route } = screen.roleAuths[0]!
    screen.setChecked(route, !screen.isChecked(route))
    return () => screen.update()
  },
  async template() {
    const screen = await open(ExportTemplateHeaderEntryCtrl, `${templateRoute}/HeaderEntry/2`, { trh_no: '2' })
    screen.template!.header.trh_name = 'Held'
    return () => screen.create()
  },
  async printer() {
    const screen = await open(DefaultPrinterCtrl, '/SetupUtilities/Printer/DefaultPrinter')
    Object.assign(screen.record, { kv_qel_default_printer: 'z90', kv_qel_printer_lang: 'utf-8' })
    return () => screen.save()
  },
}

it.each(Object.keys(forms))('a %s can not be left while it is being saved', async (kind) => {
  await real.signIn('admin')
  const save = await forms[kind]!()
  const release = real.keepBack(/./)
  const saving = save()
  await vi.waitFor(() => expect(real.asked.at(-1)!.method).not.toBe('GET'), 20_000)
  expect(isHeldBySave()).toBe(true)
  release()
  await saving
  expect(isHeldBySave()).toBe(false)
})

it("asks whoever leaves the printer's settings with a typed port, until it is saved", async () => {
  await real.signIn('admin')
  const screen = await open(DefaultPrinterCtrl, '/SetupUtilities/Printer/DefaultPrinter')
  noteEdit(screen, screen.record, 'kv_qel_printer_port')
  Object.assign(screen.record, { kv_qel_default_printer: 'z90', kv_qel_printer_port: '/dev/ttyS1' })
  expect(screen.hasChanges).toBe(true)
  await screen.save()
  expect(screen.hasChanges).toBe(false)
})
