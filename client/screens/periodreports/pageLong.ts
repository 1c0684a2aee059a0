import type { TableConfig } from '../../forms/tableConfig.ts'

/** Gives a grid a pager once it has more rows than one page of this size holds. */
export function pageLong(config: TableConfig, count: number, size: number): TableConfig {
  if (config.tOptions.isPaginated || count <= size) return config
  return { ...config, tOptions: { ...config.tOptions, isPaginated: true, rowPerpage: size } }
}
