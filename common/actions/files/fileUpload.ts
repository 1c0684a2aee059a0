import { action, notOffered, type } from '../action.ts'

/** A file as the wire carries it inside JSON: the values of its bytes, 0 to 255. */
export interface ByteList {
  data: number[]
}

/** The field that holds the file's path, when the service is to write it there itself. */
const target = { routePath: 'text', targetTable: 'text?', targetFieldName: 'text?', targetRow: 'text?' } as const

const upload = {
  method: 'PUT',
  body: 'multipart',
  right: 'signedIn',
  /** Beside them the form carries the file itself as `file`. */
  input: { ...target, filename: 'text?', thumbnail: 'text?' },
  reply: type<{ filePath: string }>(),
} as const

export const FileUpload = {
  /**
   * Keeps a picture or document of at most 20 MB and answers where. The user needs full rights on `routePath`, unless
   * `file` is a camera's picture as the text of a data URL.
   */
  upload: action({ ...upload, path: '/api/FileUpload' }),
  /** The same for a picture that a device holds as a file. */
  transfer: action({ ...upload, path: '/api/FileTransfer' }),
  download: action({
    method: 'PUT',
    path: '/api/FileDownload',
    isRead: true,
    right: 'signedIn',
    /** With `thumbnail` a small copy of a picture is answered. */
    input: { path: 'exact', thumbnail: 'flag?' },
    reply: type<{ buffer: ByteList; mimeType: string; extension: string }>(),
  }),
  /** Deletes the file and empties the field that held its path. */
  remove: action({
    method: 'PUT',
    path: '/api/FileRemove',
    right: 'signedIn',
    input: { ...target, pathFile: 'exact' },
    reply: type<{ result: boolean }>(),
  }),
  /** The service keeps its files itself. */
  uploadOnS3: notOffered('PUT', '/api/FileUpload/Cloud/Storage'),
  removeOnS3: notOffered('PUT', '/api/FileRemove/Cloud/Storage'),
}
