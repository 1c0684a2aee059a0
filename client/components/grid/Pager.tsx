import { ActionIcon } from '@mantine/core'
import { IconChevronLeft, IconChevronRight, IconChevronsLeft, IconChevronsRight } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type { GridState } from './GridState.ts'
import { pagesAround } from './pagesAround.ts'
import styles from './Pager.module.css'

/** Tells the page and leads to the others. */
export const Pager = observer(function Pager({ grid }: { grid: GridState }) {
  const { currentPage, pageCount, told } = grid
  const { pageButtons } = grid.options
  const steps = [
    { title: 'First page', Icon: IconChevronsLeft, page: 1 },
    { title: 'Previous page', Icon: IconChevronLeft, page: currentPage - 1 },
    { title: 'Next page', Icon: IconChevronRight, page: currentPage + 1 },
    { title: 'Last page', Icon: IconChevronsRight, page: pageCount },
  ]
  return (
    <div
      data-walked
      role="group"
      className={styles.pager}
      aria-label={t('Pages')}
      data-single={pageCount === 1 || undefined}
    >
      {grid.hasAnswer && !grid.hasFailed && !grid.isUnasked && (
        <p className={styles.told}>
          {told.split(/(\d+\+?)/).map((part, at) => (at === 1 || at === 3 ? <b key={at}>{part}</b> : part))}
        </p>
      )}
      {pageButtons &&
        pagesAround(currentPage, pageCount, pageButtons).map((page) => (
          <ActionIcon
            key={page}
            variant={page === currentPage ? 'light' : 'default'}
            className={styles.number}
            aria-current={page === currentPage ? 'page' : undefined}
            onClick={() => void grid.pageChange(page)}
          >
            {page}
          </ActionIcon>
        ))}
      {!pageButtons &&
        steps.map(({ title, Icon, page }) => (
          <ActionIcon
            key={title}
            variant="default"
            className={styles.step}
            aria-label={t(title)}
            title={t(title)}
            disabled={page === currentPage || page < 1 || page > pageCount}
            onClick={() => void grid.pageChange(page)}
          >
            <Icon size={18} stroke={1.6} aria-hidden />
          </ActionIcon>
        ))}
    </div>
  )
})
