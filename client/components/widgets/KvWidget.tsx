/*
 * Draws a plus button that opens the widget list as a modal, named by its template and controller.
 * The translated title also serves as the label, since the icon is hidden from screen readers.
 */
import { IconPlus } from '@tabler/icons-react'
import { modalHelper } from '../../core/modals.ts'
import { t } from '../../core/translations.ts'
import styles from './KvWidget.module.css'

/** Button of the main page that opens the list of widgets. */
export function KvWidget() {
  const title = t('Add widget')
  const open = () =>
    modalHelper.showModal({
      id: 'widgetListModal',
      title: 'Widget Listing',
      templateUrl: 'WidgetListModalView',
      controller: 'WidgetListingCtrl',
    })
  return (
    <button type="button" className={styles.button} title={title} aria-label={title} onClick={open}>
      <IconPlus size={18} stroke={1.6} aria-hidden />
    </button>
  )
}
