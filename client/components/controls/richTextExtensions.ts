import { Extension, Mark, mergeAttributes } from '@tiptap/react'

/** Styles of letters, kept on a span. */
const letterStyles = {
  fontFamily: 'font-family',
  fontSize: 'font-size',
  color: 'color',
  backgroundColor: 'background-color',
} as const
export type LetterStyle = keyof typeof letterStyles

export const Letters = Mark.create({
  name: 'letters',
  addAttributes: () =>
    Object.fromEntries(
      Object.entries(letterStyles).map(([name, style]) => [
        name,
        {
          default: null,
          parseHTML: (element: HTMLElement) => element.style.getPropertyValue(style) || null,
          renderHTML: (values: Record<string, string | null>) =>
            values[name] ? { style: `${style}: ${values[name]}` } : {},
        },
      ]),
    ),
  parseHTML: () => [{ tag: 'span[style]', consuming: false }],
  renderHTML: ({ HTMLAttributes }) => ['span', mergeAttributes(HTMLAttributes), 0],
})

const shift = (name: string, tag: string, other: string) =>
  Mark.create({ name, excludes: other, parseHTML: () => [{ tag }], renderHTML: () => [tag, 0] })

export const Subscript = shift('subscript', 'sub', 'superscript')
export const Superscript = shift('superscript', 'sup', 'subscript')

/** Widest indent of a paragraph, in steps of 40 pixels. */
export const widestIndent = 8

/** Alignment and indent of paragraphs and headings. */
export const Blocks = Extension.create({
  name: 'blocks',
  addGlobalAttributes: () => [
    {
      types: ['paragraph', 'heading'],
      attributes: {
        align: {
          default: null,
          parseHTML: (element) => element.style.textAlign || null,
          renderHTML: ({ align }) => (align ? { style: `text-align: ${align}` } : {}),
        },
        indent: {
          default: 0,
          parseHTML: (element) =>
            Math.min(Math.round(Number.parseInt(element.style.marginLeft, 10) / 40) || 0, widestIndent),
          renderHTML: ({ indent }) => (indent ? { style: `margin-left: ${indent * 40}px` } : {}),
        },
      },
    },
  ],
  addKeyboardShortcuts() {
    return { 'Mod-s': () => this.editor.commands.toggleMark('strike') }
  },
})
