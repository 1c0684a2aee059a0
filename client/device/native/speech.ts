import { SpeechRecognition } from '@capgo/capacitor-speech-recognition'
import { Refusal } from '../Refusal.ts'

/** The device's own speech recognition. */
export const speech = {
  canRecognizeSpeech: (): Promise<boolean> =>
    SpeechRecognition.available().then(
      ({ available }) => available,
      () => false,
    ),

  async recognizeSpeech(language: string): Promise<string[]> {
    const { speechRecognition } = await SpeechRecognition.requestPermissions()
    if (speechRecognition !== 'granted') throw new Refusal('microphone')
    return (await SpeechRecognition.start({ language, popup: true })).matches ?? []
  },

  stopListening: (): Promise<void> => SpeechRecognition.stop(),
}
