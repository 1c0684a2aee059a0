/*
 * Runs a rich text editor over one control and keeps its HTML and the record in step. Typing sends
 * the HTML to `change`; a text that changes elsewhere comes back as `text` and is loaded into the
 * editor by an effect. Loading and switching to read-only raise no update, so neither counts as
 * typing. The tools appear only while the text can be edited.
 */
import '@mantine/tiptap/styles.css'
import { Link, RichTextEditor } from '@mantine/tiptap'
import { useEditor } from '@tiptap/react'
import { BubbleMenu } from '@tiptap/react/menus'
import StarterKit from '@tiptap/starter-kit'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { t } from '../../core/translations.ts'
import styles from './RichText.module.css'
import { RichTextTools } from './RichTextTools.tsx'
import { Blocks, Letters, Subscript, Superscript } from './richTextExtensions.ts'
import type { Control } from './useControl.ts'

interface Props {
  control: Control
  /** HTML of the record. What the editor doesn't know, such as scripts, is left out. */
  text: string
}

/**
 * The kit's own link is off because `Link` takes its place. The list stands outside the component
 * so that it stays the same between renders.
 */
const extensions = [StarterKit.configure({ link: false }), Link, Letters, Subscript, Superscript, Blocks]

/** A text with fonts, colours, lists and links, kept as HTML. */
export default observer(function RichText({ control, text }: Props) {
  const { readOnly, change, element, handle } = control
  const editor = useEditor({
    // An editor made while the page still waits for its scripts is destroyed before it shows.
    immediatelyRender: false,
    extensions,
    content: text,
    editable: !readOnly,
    editorProps: {
      attributes: {
        id: element.id,
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': element['aria-label'] ?? '',
      },
    },
    // The editor makes its own element, so the control's handle can get it only now.
    onCreate: ({ editor }) => handle.attach(editor.view.dom),
    // An empty editor still returns markup such as an empty paragraph; the record gets '' instead,
    // so it counts as empty.
    onUpdate: ({ editor }) => change(editor.isEmpty ? '' : editor.getHTML()),
    onBlur: element.onBlur,
  })
  useEffect(() => {
    if (!editor) return
    // Must treat an empty editor as `onUpdate` does, else an empty text would look different from
    // what is shown.
    const shown = editor.isEmpty ? '' : editor.getHTML()
    // After typing, text and editor usually agree and nothing is loaded. While the editor has the
    // focus it is left alone, as new content would disturb the cursor.
    if (text !== shown && !editor.isFocused) editor.commands.setContent(text, { emitUpdate: false })
  }, [editor, text])
  // The false suppresses the update event, which would otherwise call `change` without any typing.
  useEffect(() => editor?.setEditable(!readOnly, false), [editor, readOnly])

  return (
    <RichTextEditor
      editor={editor}
      className={styles.editor}
      data-error={Boolean(control.message) || undefined}
      labels={{ linkControlLabel: t('Insert link') }}
    >
      {!readOnly && editor && (
        <>
          <RichTextEditor.Toolbar className={styles.toolbar}>
            <RichTextTools editor={editor} />
          </RichTextEditor.Toolbar>
          <BubbleMenu editor={editor} options={{ placement: 'bottom-start' }} className={styles.bubble}>
            <RichTextTools editor={editor} isBesideSelection />
          </BubbleMenu>
        </>
      )}
      <RichTextEditor.Content className={styles.content} />
    </RichTextEditor>
  )
})
