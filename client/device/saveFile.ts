import { deviceShell } from './deviceShell.ts'

/**
 * Hands a file to the user under a name: browsers put it among the downloads, phones open it with the program for its
 * kind.
 */
export const saveFile = (file: Blob, name: string): Promise<void> => deviceShell.saveFileToDevice(file, name)
