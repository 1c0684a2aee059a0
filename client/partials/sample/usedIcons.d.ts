declare module 'virtual:used-icons' {
  /** Elements of an icon's drawing with their attributes. */
  export type IconNodes = readonly (readonly [tag: string, attributes: Readonly<Record<string, string>>])[]
  /** The icons that the client imports, by their names without "Icon". */
  const icons: Readonly<Record<string, IconNodes>>
  export default icons
}
