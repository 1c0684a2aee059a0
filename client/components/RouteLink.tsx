import type { ComponentProps } from 'react'
import { redirect } from '../core/router.ts'

interface Props extends Omit<ComponentProps<'a'>, 'href' | 'onClick'> {
  /** Location path, e.g. "/Accounting/Master". */
  to: string
  /** Runs before the new page opens. */
  opens?: () => void
}

/** Link to a page of the application. With a key held or the middle button the browser opens it in a tab of its own. */
export function RouteLink({ to, opens, ...rest }: Props) {
  return (
    <a
      {...rest}
      href={`#${to}`}
      onClick={(event) => {
        opens?.()
        if (event.ctrlKey || event.metaKey || event.shiftKey) return
        event.preventDefault()
        redirect(to)
      }}
    />
  )
}
