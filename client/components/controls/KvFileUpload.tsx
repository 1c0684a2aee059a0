import { Button, FileButton, Input, Loader } from '@mantine/core'
import { IconDownload, IconPaperclip, IconTrash } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import { takenFiles } from '../../../common/rules/takenFiles.ts'
import { notyHelper } from '../../core/notices.ts'
import { refuse } from '../../core/openScreen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { isBlank } from '../../forms/checkText.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import { ControlButton } from './ControlButton.tsx'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvFileUpload.module.css'
import { StoredPicture } from './StoredPicture.tsx'
import { downloadFile, isPicture, mayChangeFiles, nameOfFile, uploadFile } from './storedFile.ts'
import { useControl } from './useControl.ts'

export interface FileOptions {
  /** Kinds of files offered, e.g. ".xlsx,.csv"; all that the service takes when absent. */
  accept?: string
}

interface Props extends FieldProps<FileOptions> {
  /** Gets the chosen file in place of the service: the screen reads it itself. */
  read?: (file: File) => void
}

/**
 * One file of a record: chosen, stored by the service, fetched again, deleted. The value is its path; the record itself
 * changes when it is saved.
 */
export const KvFileUpload = observer(function KvFileUpload({ read, ...props }: Props) {
  const { label, options = {} } = props
  const control = useControl(props)
  const { value, readOnly, change, element, attributes } = control
  const [isBusy, setBusy] = useState(false)
  const forgetChoice = useRef<() => void>(null)
  const screen = usePageScreen()
  const context = screen?.context ?? { path: location.hash.slice(1), keys: [] }

  const run = async (work: () => Promise<void>) => {
    setBusy(true)
    try {
      await work()
    } catch (failure) {
      notyHelper.displayError(failure, t)
    } finally {
      setBusy(false)
    }
  }
  /** Nobody can save meanwhile: the record would be stored without its file. */
  const upload = (file: File) =>
    run(() =>
      whileLoading(async () => {
        if (await mayChangeFiles(context)) change(await uploadFile(file, context))
        else refuse(context.path)
      }),
    )
  const choose = (file: File | null) => {
    if (!file) return
    // Else the same file, mended meanwhile, could not be chosen again.
    forgetChoice.current?.()
    if (read) read(file)
    else void upload(file)
  }

  if (isBlank(value) && readOnly) {
    return (
      <ControlFrame control={control}>
        <Input {...attributes} withAria={false} readOnly value="" />
      </ControlFrame>
    )
  }
  if (isBlank(value)) {
    return (
      <ControlFrame control={control}>
        <FileButton resetRef={forgetChoice} onChange={choose} accept={options.accept ?? takenFiles}>
          {(button) => (
            <Button
              {...button}
              id={element.id}
              ref={element.ref}
              aria-describedby={element['aria-describedby']}
              aria-label={label && `${t('Choose file')}: ${label}`}
              variant="default"
              leftSection={<IconPaperclip size={18} stroke={1.6} aria-hidden />}
              loading={isBusy}
            >
              {t('Choose file')}
            </Button>
          )}
        </FileButton>
      </ControlFrame>
    )
  }
  const path = String(value as string)
  const name = nameOfFile(path) ?? path
  return (
    <ControlFrame control={control}>
      <div className={styles.file}>
        {isPicture(path) && <StoredPicture path={path} label={label} />}
        <Input
          {...attributes}
          withAria={false}
          className={styles.path}
          readOnly
          value={name}
          title={name}
          rightSection={isBusy && <Loader size={16} />}
        />
        <ControlButton
          beside
          icon={IconDownload}
          title={t('Download')}
          disabled={isBusy}
          press={() => void run(() => downloadFile(path))}
        />
        {!readOnly && (
          <ControlButton beside icon={IconTrash} title={t('Delete')} disabled={isBusy} press={() => change(null)} />
        )}
      </div>
    </ControlFrame>
  )
})
