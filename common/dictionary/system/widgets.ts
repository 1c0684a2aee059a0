import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** What can stand on the main page. */
export const qelWidget: Table = {
  entity: 'QelWidget',
  title: 'Widget',
  table: 'qel_widget',
  prefix: 'widget_',
  key: ['widget_no'],
  columns: {
    widget_no: { type: 'serial' },
    widget_name: { type: 'text', required: true },
    /** JSON that a user starts with. */
    widget_default_config: { type: 'note' },
    widget_active: { type: 'flag', initial: 1 },
    widget_component_tag: { type: 'text', label: 'Component', required: true },
    widget_role_active: { type: 'flag', label: 'By Role' },
    /** Only for the app on phones and tablets. */
    widget_mobile: { type: 'flag' },
    ...stamps('widget_'),
  },
  unique: [['widget_component_tag']],
  readers: ['*'],
  writers: 'calls',
}

/** The widgets a user has chosen, with his settings. */
export const userWidgetMap: Table = {
  entity: 'UserWidgetMap',
  table: 'userwidgetmap',
  prefix: 'uwm_',
  key: ['uwm_user_no', 'uwm_widget_no'],
  columns: {
    /** Place on the main page. */
    uwm_no: { type: 'integer' },
    uwm_user_no: { type: 'reference', to: 'User', label: 'User' },
    uwm_widget_no: { type: 'reference', to: 'QelWidget', label: 'Widget' },
    /** JSON, or the numbers of report graphs joined by commas. */
    uwm_config: { type: 'note', label: 'Settings' },
    uwm_active: { type: 'flag', initial: 1 },
    uwm_sys_last_mod_date: { type: 'dateTime', readOnly: true },
    uwm_sys_last_mod_user: { type: 'reference', to: 'User', readOnly: true },
  },
  display: ['uwm_widget_no'],
  order: 'uwm_no',
  writers: 'own',
  owner: 'uwm_user_no',
}

/** Routes that a user has marked with a star. */
export const qelFavoriteMenu: Table = {
  entity: 'QelFavoriteMenu',
  title: 'Favourite Menu',
  table: 'qelfavoritemenu',
  prefix: 'qfm_',
  key: ['route_no', 'user_no'],
  columns: {
    route_no: { type: 'reference', to: 'Route' },
    user_no: { type: 'reference', to: 'User', index: true },
  },
  writers: 'own',
  owner: 'user_no',
}

/** Graphs of the company's own report server that a user is offered. */
export const graphPreference: Table = {
  entity: 'GraphPreference',
  table: 'graph_preference',
  prefix: 'graph_',
  key: ['graph_userno', 'graph_no'],
  columns: {
    graph_userno: { type: 'reference', to: 'User', label: 'User' },
    graph_no: { type: 'integer' },
  },
  writers: 'administrators',
}
