import * as faceApi from '@vladmandic/face-api'
import landmarkBytes from '@vladmandic/face-api/model/face_landmark_68_tiny_model.bin?url'
import landmarkList from '@vladmandic/face-api/model/face_landmark_68_tiny_model-weights_manifest.json?raw'
import detectorBytes from '@vladmandic/face-api/model/tiny_face_detector_model.bin?url'
import detectorList from '@vladmandic/face-api/model/tiny_face_detector_model-weights_manifest.json?raw'
import type { Point } from './landmarks.ts'

/** The library's own types tell only a part of what it brings. */
const tf = faceApi.tf as any

const loading = load()

async function load() {
  // It looks for a page or for Node, and needs neither when it is handed pixels.
  class Missing {}
  const absent = { Canvas: Missing, Image: Missing, Video: Missing }
  faceApi.env.setEnv(absent as never)
  await tf.setBackend('cpu')
  const nets = [
    [faceApi.nets.tinyFaceDetector, detectorBytes, detectorList],
    [faceApi.nets.faceLandmark68TinyNet, landmarkBytes, landmarkList],
  ] as const
  for (const [net, address, list] of nets) {
    const bytes = await (await fetch(address)).arrayBuffer()
    net.loadFromWeightMap(tf.io.decodeWeights(bytes, JSON.parse(list)[0].weights))
  }
}

async function findPoints({ data, width, height }: ImageData): Promise<Point[] | undefined> {
  await loading
  const pixels = tf.tidy(() => tf.slice(tf.tensor3d(new Int32Array(data), [height, width, 4]), 0, [-1, -1, 3]))
  try {
    const options = new faceApi.TinyFaceDetectorOptions({ inputSize: 128 })
    const found = await faceApi.detectSingleFace(pixels, options).withFaceLandmarks(true)
    return found?.landmarks.positions.map(({ x, y }) => [x, y])
  } finally {
    pixels.dispose()
  }
}

/** Each picture comes with a port, which gets the 68 points of its face, or nothing. */
onmessage = async ({ data, ports }: MessageEvent<ImageData>) =>
  ports[0]!.postMessage(await findPoints(data).catch((failure) => console.warn('No face tracking:', failure)))
