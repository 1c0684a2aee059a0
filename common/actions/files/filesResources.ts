import { FileUpload } from './fileUpload.ts'

export const filesResources = {
  FileUpload,
}
