import { textOf } from './deviceTexts.ts'

const advice = {
  camera: 'The camera is blocked. Allow the camera for KestrovaERP in the settings of your device or browser.',
  microphone:
    'The microphone is blocked. Allow the microphone for KestrovaERP in the settings of your device or browser.',
  position: 'Your location is blocked. Allow location for KestrovaERP in the settings of your device or browser.',
  printer:
    'The printer is blocked. Allow Bluetooth and nearby devices for KestrovaERP in the settings of your device or browser.',
}

/** The user or his device has refused something; the message says what, and how to allow it. */
export class Refusal extends Error {
  constructor(what: keyof typeof advice) {
    super(textOf(advice[what]))
  }
}

/** Makes a handler that fails again: with a `Refusal` where something was refused, else with the failure itself. */
export const explainRefusal =
  (what: keyof typeof advice) =>
  (failure: unknown): never => {
    // Browsers tell it by the name, plug-ins in words of their own.
    const isRefused =
      failure instanceof Error &&
      /NotAllowedError|SecurityError|denied|permission/i.test(failure.name + failure.message)
    throw isRefused ? new Refusal(what) : failure
  }
