import type { Row } from '../core/call.ts'

/** Rows that every company starts with, by entity. Screens rely on those with fixed numbers. */
export const standardRecords: Readonly<Record<string, readonly Row[]>> = {}
