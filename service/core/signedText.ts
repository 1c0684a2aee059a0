import { timingSafeEqual } from 'node:crypto'
import type { SecretKey } from './secretKey.ts'

/** 120 bits, and short enough for a QR code that a webcam reads off a phone. */
const markLength = 20

/** Whole numbers with a mark that holds for one purpose only. */
export function writeSigned(key: SecretKey, purpose: string, numbers: readonly number[]): string {
  const text = numbers.join('.')
  return `${text}.${key.sign(`${purpose} ${text}`).slice(0, markLength)}`
}

/** The numbers of a text that was signed for this purpose; undefined for any other. */
export function readSigned(key: SecretKey, purpose: string, text: string): number[] | undefined {
  const numbers = text.split('.').slice(0, -1).map(Number)
  const [given, right] = [Buffer.from(text), Buffer.from(writeSigned(key, purpose, numbers))]
  return given.length === right.length && timingSafeEqual(given, right) ? numbers : undefined
}
