/*
 * Offers two buttons that get a picture, from the library or the camera, and hand it to the
 * caller. Both run `take`, which turns the text options into settings, waits for `takePicture` and
 * passes the result to `taken`. While it waits, both buttons are disabled; a failure ends in a
 * warning notice and leaves `taken` uncalled.
 */
import { IconCamera, IconPhoto } from '@tabler/icons-react'
import { useState } from 'react'
import { notyHelper } from '../../core/notices.ts'
import { type PictureSettings, takePicture } from '../../core/takePicture.ts'
import { t } from '../../core/translations.ts'
import { ControlButton } from './ControlButton.tsx'

/** All texts, as definitions write them. */
export interface CameraOptions {
  /** "good" when absent. */
  quality?: 'best' | 'good' | 'medium'
  /** "medium" when absent. */
  size?: 'big' | 'medium' | 'small'
  type?: 'JPG' | 'JPEG' | 'PNG'
  cameraDirection?: 'FRONT' | 'BACK'
  edit?: 'true'
  saveCopy?: 'true'
}

interface Props {
  options?: CameraOptions
  /** Gets the new picture as a data address. */
  taken: (picture: string) => void
}

/** Take a picture from the device's library or its camera. */
export function PictureButtons({ options, taken }: Props) {
  const [isBusy, setBusy] = useState(false)
  const take = async (from: PictureSettings['from']) => {
    setBusy(true)
    try {
      taken(await takePicture({ ...readSettings(options), from }))
    } catch (failure) {
      // Cancelling arrives as a failure too and is told from an error by the word "cancel" in the
      // message.
      const isCancelled = failure instanceof Error && /cancel/i.test(failure.message)
      notyHelper.notify(t(notices[from][isCancelled ? 0 : 1]), 'warning')
    } finally {
      // Runs after a failure as well, else both buttons would stay disabled.
      setBusy(false)
    }
  }
  return (
    <>
      <ControlButton
        beside
        icon={IconPhoto}
        title={t('Choose a picture')}
        disabled={isBusy}
        press={() => void take('library')}
      />
      <ControlButton
        beside
        icon={IconCamera}
        title={t('Take a picture')}
        disabled={isBusy}
        press={() => void take('camera')}
      />
    </>
  )
}

/**
 * The order matters: `take` reads the first text for cancelling and the second for an error.
 */
const notices = {
  camera: ['Cancel Capture Image!', 'Opps, Error in Capture Image! Please Try Again'],
  library: ['Cancel Select Image!', 'Opps, Error in Select Image! Please Try Again'],
} as const

/**
 * Without options this gives quality 70, size 640, JPEG and FRONT. A quality outside the three
 * names gives 100, and a type other than PNG gives JPEG.
 */
const readSettings = ({
  quality = 'good',
  size = 'medium',
  type,
  cameraDirection,
  edit,
  saveCopy,
}: CameraOptions = {}) => ({
  quality: { best: 100, good: 70, medium: 50 }[quality] ?? 100,
  size: { big: 1080, medium: 640, small: 256 }[size],
  format: type === 'PNG' ? ('PNG' as const) : ('JPEG' as const),
  direction: cameraDirection === 'BACK' ? ('BACK' as const) : ('FRONT' as const),
  edit: edit === 'true',
  saveCopy: saveCopy === 'true',
})
