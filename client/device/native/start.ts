import { BarcodeScanner } from '@capacitor-mlkit/barcode-scanning'
import { Camera } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { Geolocation } from '@capacitor/geolocation'
import { SplashScreen } from '@capacitor/splash-screen'
import { StatusBar } from '@capacitor/status-bar'
import { SpeechRecognition } from '@capgo/capacitor-speech-recognition'
import { Sim } from './plugins.ts'
import { lockOrientation } from './screen.ts'

/** Nothing here may keep the application from opening: what a device lacks, it does without. */
export async function start(): Promise<void> {
  const isAndroid = Capacitor.getPlatform() === 'android'
  await Promise.allSettled([
    lockOrientation('portrait'),
    isAndroid && StatusBar.setOverlaysWebView({ overlay: false }),
    SplashScreen.hide(),
  ])
  if (isAndroid) void askForPermissions()
}

/** One question after the other; whoever refuses is told again where the feature is used. */
async function askForPermissions() {
  for (const plugin of [Camera, Sim, SpeechRecognition, Geolocation])
    await plugin.requestPermissions().catch(() => undefined)
  const { available } = await BarcodeScanner.isGoogleBarcodeScannerModuleAvailable().catch(() => ({ available: true }))
  if (!available) await BarcodeScanner.installGoogleBarcodeScannerModule().catch(() => undefined)
}
