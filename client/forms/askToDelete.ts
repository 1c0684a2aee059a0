import { notyHelper } from '../core/notices.ts'
import { t } from '../core/translations.ts'

/** Deletes a record only after its user has read its name and said yes. */
export function askToDelete(name: string, remove: () => unknown): void {
  const buttons = [
    { text: t('Yes'), danger: true, press: () => void remove() },
    { text: t('No'), press: () => undefined },
  ]
  notyHelper.notify(t('Do you want to delete {{name}}?', { name }), 'alert', { buttons })
}

export const tellDeleted = (name: string): void =>
  notyHelper.notify(t('{{name}} deleted.', { name }), 'success', { modal: false })
