import { IconFolder, IconFolderOpen, IconList } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { t } from '../../core/translations.ts'
import type { AuthTreeNode } from '../../screens/admin/nestedSet.ts'
import type RoleAuthorizationEntryCtrl from '../../screens/admin/RoleAuthorizationEntryCtrl.ts'
import classes from './RoleAuthorizationEntryView.module.css'

interface Props {
  screen: RoleAuthorizationEntryCtrl
}

export default observer(function RoleAuthorizationEntryView({ screen }: Props) {
  return (
    <>
      <PageHeading title={t('RoleAuthorization')} kind={screen.roleName} />
      <ul id="authTree" className={classes.tree}>
        {screen.roleAuths.map((node) => (
          <Branch key={node.route.route_no} screen={screen} node={node} />
        ))}
      </ul>
      <ButtonBar
        start={
          <>
            <KvButton title={t('BACK TO LIST')} press={() => screen.goToList()} />
            {!screen.isReadOnly && <KvButton title={t('RESET')} press={() => void screen.reset()} />}
          </>
        }
      >
        {!screen.isReadOnly && <KvButton title={t('UPDATE')} mode="primary" press={() => void screen.update()} />}
      </ButtonBar>
    </>
  )
})

const Branch = observer(function RouteBranch({ screen, node }: Props & { node: AuthTreeNode }) {
  const [isOpen, setOpen] = useState(true)
  const { route, nodes, selectedBackColor } = node
  const text = t(node.text)
  const isChecked = screen.isChecked(route)
  const isHighlighted = screen.isHighlighted(route)
  const Folder = isOpen ? IconFolderOpen : IconFolder
  return (
    <li>
      <div className={classes.line} style={isHighlighted ? { background: selectedBackColor } : undefined}>
        {nodes ? (
          <button type="button" aria-label={text} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            <Folder size={18} stroke={1.6} aria-hidden />
          </button>
        ) : (
          <IconList size={16} stroke={1.6} aria-hidden />
        )}
        <label data-menu={Boolean(nodes) || undefined}>
          <input
            type="checkbox"
            name={route.route_path}
            checked={isChecked}
            disabled={screen.isReadOnly}
            onChange={() => screen.setChecked(route, !isChecked)}
          />
          {text}
          {isChecked && screen.isOnlyRead(route) && <em>{t('Read Only')}</em>}
          {isHighlighted ? (
            <b>{t(isChecked ? 'To be granted' : 'To be revoked')}</b>
          ) : (
            <small aria-hidden>{route.route_path}</small>
          )}
        </label>
      </div>
      {nodes && (
        <ul hidden={!isOpen}>
          {nodes.map((child) => (
            <Branch key={child.route.route_no} screen={screen} node={child} />
          ))}
        </ul>
      )}
    </li>
  )
})
