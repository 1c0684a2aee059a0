/*
 * Draws the tools of a rich text editor: choices for font, size and header, groups of buttons, and
 * two colours. The buttons come from the table `groups`, where each entry brings its command and,
 * if it has an on state, a test for it. No formatting is kept here: each render reads it from the
 * editor at the cursor, and each tool runs a command on that editor, which leads to the next
 * render.
 */
import { RichTextEditor } from '@mantine/tiptap'
import {
  IconAlignCenter,
  IconAlignJustified,
  IconAlignLeft,
  IconAlignRight,
  IconBold,
  IconCheck,
  IconClearFormatting,
  IconHighlight,
  IconIndentDecrease,
  IconIndentIncrease,
  IconItalic,
  IconList,
  IconListNumbers,
  IconStrikethrough,
  IconSubscript,
  IconSuperscript,
  IconTextColor,
  IconUnderline,
  type Icon,
} from '@tabler/icons-react'
import { type Editor, useEditorState } from '@tiptap/react'
import { t } from '../../core/translations.ts'
import styles from './RichText.module.css'
import { type LetterStyle, widestIndent } from './richTextExtensions.ts'

/**
 * The shown name, then the font list that is written into the text.
 */
const fonts = {
  'Arial, Helvetica': 'Arial,Helvetica',
  Verdana: 'Verdana,Geneva',
  Georgia: 'Georgia',
  'Courier New': 'Courier New,Courier',
  'Times New Roman': 'Times New Roman,Times',
}
/**
 * Each size stands for itself, such as "12px" for "12px", because `Choice` takes pairs of shown
 * text and value.
 */
const sizes = Object.fromEntries(
  [8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72].map((size) => [`${size}px`, `${size}px`]),
)

/**
 * `isOn` is absent where a tool has no lasting state to show, as with indenting or removing the
 * format.
 */
interface Tool {
  title: string
  icon: Icon
  run: (editor: Editor) => unknown
  isOn?: (editor: Editor) => boolean
  /** Also offered beside a selection. */
  isInline?: boolean
}

/**
 * A tool that switches one mark on or off; `name` must be the editor's name for that mark. The
 * focus goes back to the text first, since pressing the button may have taken it.
 */
const mark = (title: string, icon: Icon, name: string): Tool => ({
  title,
  icon,
  isInline: true,
  run: (editor) => editor.chain().focus().toggleMark(name).run(),
  isOn: (editor) => editor.isActive(name),
})
const align = (title: string, icon: Icon, to: string): Tool => ({
  title,
  icon,
  // Left is written as null, so no alignment is set on the block.
  run: (editor) => setBlock(editor, { align: to === 'left' ? null : to }),
  isOn: (editor) => editor.isActive({ align: to }),
})
const indent = (title: string, icon: Icon, step: 1 | -1): Tool => ({
  title,
  icon,
  run: (editor) => {
    // In a list, the step moves the item one level deeper or back out instead of changing the
    // block's indent.
    if (editor.isActive('listItem'))
      return step > 0
        ? editor.chain().focus().sinkListItem('listItem').run()
        : editor.chain().focus().liftListItem('listItem').run()
    // A block without an indent counts as 0.
    const now = Number(editor.getAttributes(blockOf(editor)).indent ?? 0)
    // Kept between 0 and `widestIndent`: an outdent at 0 stays 0, and an indent at the widest
    // changes nothing.
    return setBlock(editor, { indent: Math.min(Math.max(now + step, 0), widestIndent) })
  },
})

/**
 * Each inner list is one group on the toolbar, and its first title is the group's key, so these
 * titles must differ. Only the marks are inline, so beside a selection the first group alone is
 * left and the emptied ones are dropped.
 */
const groups: readonly (readonly Tool[])[] = [
  [
    mark('Bold (Ctrl+B)', IconBold, 'bold'),
    mark('Italic (Ctrl+I)', IconItalic, 'italic'),
    mark('Underline (Ctrl+U)', IconUnderline, 'underline'),
    mark('Strikethrough (Ctrl+S)', IconStrikethrough, 'strike'),
    mark('Subscript', IconSubscript, 'subscript'),
    mark('Superscript', IconSuperscript, 'superscript'),
  ],
  [
    align('Align left', IconAlignLeft, 'left'),
    align('Align center', IconAlignCenter, 'center'),
    align('Align right', IconAlignRight, 'right'),
    align('Align justify', IconAlignJustified, 'justify'),
  ],
  [
    indent('Indent', IconIndentIncrease, 1),
    indent('Outdent', IconIndentDecrease, -1),
    {
      title: 'Ordered list',
      icon: IconListNumbers,
      run: (editor) => editor.chain().focus().toggleOrderedList().run(),
      isOn: (editor) => editor.isActive('orderedList'),
    },
    {
      title: 'Unordered list',
      icon: IconList,
      run: (editor) => editor.chain().focus().toggleBulletList().run(),
      isOn: (editor) => editor.isActive('bulletList'),
    },
    {
      title: 'Remove format',
      icon: IconClearFormatting,
      // Two steps are needed: the first takes away marks such as bold or font, the second turns
      // headings and lists into plain paragraphs.
      run: (editor) => editor.chain().focus().unsetAllMarks().clearNodes().run(),
    },
    // The record follows every key, so all that is left to do is to end the editing.
    { title: 'Submit text', icon: IconCheck, run: (editor) => editor.commands.blur() },
  ],
]

/** The tools of the editor: all of them above the text, those for letters beside a selection. */
export function RichTextTools({ editor, isBesideSelection }: { editor: Editor; isBesideSelection?: boolean }) {
  // The tools follow the place of the cursor.
  useEditorState({ editor, selector: ({ transactionNumber }) => transactionNumber })
  // Font, size and both colours are attributes of one mark; this is empty where the cursor stands
  // in text without it.
  const letters = editor.getAttributes('letters') as Partial<Record<LetterStyle, string>>
  // Matches the values in `headers`: "code", "1" to "6", or '' for an ordinary paragraph, which
  // selects the blank entry.
  const level = editor.isActive('codeBlock') ? 'code' : String(editor.getAttributes('heading').level ?? '')
  // Sends the other styles at the cursor along with the new one. An empty value becomes null, so
  // the blank entry of a list clears that one style: with Verdana at 12px, clearing the size
  // leaves Verdana.
  const setLetters = (style: LetterStyle, value: string) =>
    editor
      .chain()
      .focus()
      .setMark('letters', { ...letters, [style]: value || null })
      .run()
  // The way back from `level`: "2" makes a header of level 2, "code" a code block, and '' a plain
  // paragraph.
  const setLevel = (value: string) => {
    const chain = editor.chain().focus()
    if (value === 'code') chain.setCodeBlock().run()
    else if (value) chain.setHeading({ level: Number(value) as 1 }).run()
    else chain.setParagraph().run()
  }
  return (
    <>
      <RichTextEditor.ControlsGroup>
        <Choice
          title="Font"
          value={letters.fontFamily ?? ''}
          choices={fonts}
          choose={(value) => setLetters('fontFamily', value)}
        />
        <Choice
          title="Font size"
          value={letters.fontSize ?? ''}
          choices={sizes}
          choose={(value) => setLetters('fontSize', value)}
        />
        {!isBesideSelection && <Choice title="Header" value={level} choices={headers} choose={setLevel} />}
      </RichTextEditor.ControlsGroup>
      {groups
        .map((tools) => tools.filter((tool) => tool.isInline || !isBesideSelection))
        .filter((tools) => tools.length > 0)
        .map((tools) => (
          <RichTextEditor.ControlsGroup key={tools[0]?.title}>
            {tools.map(({ title, icon: Icon, run, isOn }) => (
              <RichTextEditor.Control
                key={title}
                title={t(title)}
                aria-label={t(title)}
                active={isOn?.(editor)}
                onClick={() => run(editor)}
              >
                <Icon size={16} stroke={1.6} aria-hidden />
              </RichTextEditor.Control>
            ))}
          </RichTextEditor.ControlsGroup>
        ))}
      <RichTextEditor.ControlsGroup>
        <Colour
          title="Text color"
          icon={IconTextColor}
          value={letters.color ?? '#131f23'}
          choose={(value) => setLetters('color', value)}
        />
        <Colour
          title="Background color"
          icon={IconHighlight}
          value={letters.backgroundColor ?? '#ffffff'}
          choose={(value) => setLetters('backgroundColor', value)}
        />
        {!isBesideSelection && <RichTextEditor.Link title={t('Insert link')} />}
      </RichTextEditor.ControlsGroup>
    </>
  )
}

/**
 * The values are text because a select returns text; `setLevel` turns "1" to "6" into numbers
 * again.
 */
const headers = {
  ...Object.fromEntries([1, 2, 3, 4, 5, 6].map((level) => [`Header ${level}`, String(level)])),
  'Code block': 'code',
}

/**
 * A list whose first entry shows the title and has the value ''. It is selected while nothing is
 * set, and choosing it passes '' to `choose`, which removes the setting.
 */
function Choice({
  title,
  value,
  choices,
  choose,
}: {
  title: string
  value: string
  choices: Record<string, string>
  choose: (value: string) => void
}) {
  return (
    <select
      className={styles.choice}
      title={t(title)}
      aria-label={t(title)}
      value={value}
      onChange={(event) => choose(event.currentTarget.value)}
    >
      <option value="">{t(title)}</option>
      {Object.entries(choices).map(([text, choice]) => (
        <option key={choice} value={choice}>
          {t(text)}
        </option>
      ))}
    </select>
  )
}

/**
 * A colour input takes only the form "#rrggbb", so the value passes through `toHex` first. The
 * label around it lets a click on the icon open the colour choice.
 */
function Colour({
  title,
  icon: Icon,
  value,
  choose,
}: {
  title: string
  icon: Icon
  value: string
  choose: (value: string) => void
}) {
  return (
    <label className={styles.colour} title={t(title)}>
      <Icon size={16} stroke={1.6} aria-hidden />
      <input
        type="color"
        aria-label={t(title)}
        value={toHex(value)}
        onChange={(event) => choose(event.currentTarget.value)}
      />
    </label>
  )
}

/** Browsers read colours back as "rgb(1, 2, 3)". */
const toHex = (colour: string): string => {
  // "rgb(19, 31, 35)" gives 19, 31 and 35, hence "13", "1f" and "23", joined as "#131f23". Small
  // numbers are padded, so 5 becomes "05", and the opacity of an "rgba" colour is cut off. Other
  // texts are returned as they are.
  const parts = colour.match(/\d+/g)
  return colour.startsWith('rgb') && parts
    ? `#${parts
        .slice(0, 3)
        .map((part) => Number(part).toString(16).padStart(2, '0'))
        .join('')}`
    : colour
}

/**
 * Whatever isn't a heading counts as a paragraph here.
 */
const blockOf = (editor: Editor) => (editor.isActive('heading') ? 'heading' : 'paragraph')

/**
 * Each update touches only blocks of its own type, so both are needed for a selection that holds
 * paragraphs and headings. Attributes that aren't named stay: a new alignment keeps the indent.
 */
const setBlock = (editor: Editor, attributes: Record<string, unknown>) =>
  editor.chain().focus().updateAttributes('paragraph', attributes).updateAttributes('heading', attributes).run()
