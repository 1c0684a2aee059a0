interface Keys {
  key: string
  ctrlKey: boolean
  metaKey: boolean
  altKey: boolean
}

/** True for a key that writes a character, and not for a shortcut. */
export const typesText = ({ key, ctrlKey, metaKey, altKey }: Keys): boolean =>
  key.length === 1 && !ctrlKey && !metaKey && !altKey
