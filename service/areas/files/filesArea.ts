import { filesResources } from '../../../common/actions/files/filesResources.ts'
import { defineArea } from '../defineArea.ts'
import { fileHandlers } from './fileHandlers.ts'

/** Uploads and their downloads. */
export const filesArea = defineArea({
  resources: filesResources,
  handlers: {
    FileUpload: fileHandlers,
  },
})
