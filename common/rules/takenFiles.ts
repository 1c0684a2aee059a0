/** The pictures that the service takes. A phone that photographs in a newer kind converts it for a box that names these. */
export const takenPictures = 'image/jpeg,image/png,image/gif,image/webp'

/** All files that it takes, for a box that may hold a paper as well. */
export const takenFiles = `${takenPictures},.pdf,.docx,.xlsx,.pptx,.doc,.xls,.ppt,.txt,.csv`
