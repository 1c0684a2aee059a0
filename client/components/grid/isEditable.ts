import type { GridColumn } from '../../forms/definitions.ts'

/** A column whose cells the user may change. */
export const isEditable = ({ colComponent }: GridColumn): boolean =>
  Boolean(colComponent && !colComponent.cp_options?.disable)
