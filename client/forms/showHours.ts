import { timeStampFormat } from './timeStampFormat.ts'

/** Hours as they are stored, 7.75, as "07:45"; empty without any. */
export const showHours = (hours: number): string => timeStampFormat.convertTo(Math.round(hours * 60), 'time') ?? ''
