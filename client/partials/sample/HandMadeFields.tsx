/*
 * Lays out sample fields from a map of labels to drawing functions, inside a folding panel. Each
 * function receives the id that its label also gets, which ties the two together. Some fields
 * share an observable record, others use local state, and the rest keep their own input.
 */
import { Button, Checkbox, Group, NativeSelect, TextInput } from '@mantine/core'
import { IconHelp, IconPaperclip } from '@tabler/icons-react'
import { observable } from 'mobx'
import { type ReactNode, useState } from 'react'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { FieldLabel } from '../../components/controls/FieldLabel.tsx'
import { KvNumberBox } from '../../components/controls/KvNumberBox.tsx'
import { FoldingPanel } from '../../components/entry/FoldingPanel.tsx'
import { KvTagInput } from '../../components/selects/KvTagInput.tsx'
import styles from './samples.module.css'

/** Fields that no definition names: a page lays them out itself, under the panels of its form. */
export function HandMadeFields() {
  // The initializer runs once, so the record and what is typed into it survive later renders. It
  // has no "limited" at first, so that number starts without a value.
  const [record] = useState(() => observable<Record<string, unknown>>({ tags: 'AA,BB,CC' }))
  const [isOpen, setOpen] = useState(false)
  // Shared by two fields: the select box changes it, and NAME shows it in front of its input.
  const [title, setTitle] = useState('Mr.')
  const [hasHint, setHint] = useState(false)
  // Takes the sections first and returns the drawing function, so that three entries differ only
  // in their prefix and postfix.
  const number = (sections: object) => (id: string) => <TextInput id={id} type="number" {...sections} />
  // The keys are the visible labels as well as the React keys, and their order is the order on the
  // page.
  const fields: Record<string, (id: string) => ReactNode> = {
    'SELECT BOX': (id) => (
      <NativeSelect id={id} data={['Mr.', 'Ms.']} value={title} onChange={(event) => setTitle(event.target.value)} />
    ),
    NAME: (id) => <TextInput id={id} leftSection={title} />,
    'TEXTBOX WITH TOOLTIP': (id) => (
      <TextInput
        id={id}
        description={hasHint && 'A hint tells what belongs here.'}
        inputWrapperOrder={['input', 'description']}
        rightSection={<ControlButton icon={IconHelp} title="Hint" pressed={hasHint} press={() => setHint(!hasHint)} />}
      />
    ),
    'NUMBER WITH LIMIT': (id) => (
      <KvNumberBox name={id} record={record} field="limited" options={{ min: 1, max: 10 }} />
    ),
    'NUMBER WITH PREFIX': number({ leftSection: 'RM' }),
    'NUMBER WITH POSTFIX': number({ rightSection: 'kg' }),
    'NUMBER WITH PREFIX AND POSTFIX': number({ leftSection: 'RM', rightSection: '/kg' }),
    'CHECK BOX ENUM': (id) => (
      <Group id={id}>
        {[1, 2, 3].map((at) => (
          <Checkbox key={at} label={`Checkbox ${at}`} />
        ))}
      </Group>
    ),
    'TAGS INPUT': (id) => <KvTagInput name={id} record={record} field="tags" />,
    // The loading state also disables the button, so it can't be pressed.
    UPLOADING: (id) => (
      <Button id={id} variant="default" loading>
        Choose file
      </Button>
    ),
    // The value is fixed, so the input is read-only; React expects a change handler otherwise.
    UPLOADED: (id) => (
      <TextInput
        id={id}
        readOnly
        value="document.pdf"
        leftSection={<IconPaperclip size={18} stroke={1.6} aria-hidden />}
      />
    ),
    'COLOR PICKER': (id) => <TextInput id={id} type="color" defaultValue="#005d6e" />,
  }
  // The list gives the panel its field count and each field its id: SELECT BOX gets "byHand0",
  // NAME "byHand1". Inserting an entry shifts the ids after it.
  const rows = Object.entries(fields)
  return (
    <FoldingPanel title="Laid out by Hand" isOpen={isOpen} toggle={() => setOpen(!isOpen)} fieldCount={rows.length}>
      {rows.map(([label, draw], at) => (
        <div key={label} className={styles.byHand}>
          <FieldLabel id={`byHand${at}`} text={label} />
          {draw(`byHand${at}`)}
        </div>
      ))}
    </FoldingPanel>
  )
}
