/**
 * The process that looks at faces, so that its seconds of work and its memory never weigh on the service. It answers
 * each pair of pictures with the distance between their faces: null unless both show one.
 */
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import sharp from 'sharp'

type FaceApi = typeof import('@vladmandic/face-api')

const readPackaged = (path: string) => readFile(createRequire(import.meta.url).resolve(`@vladmandic/face-api/${path}`))

async function loadLibrary(): Promise<FaceApi> {
  // The build for browsers needs no further package; it runs here when it takes this for a worker.
  Object.assign(globalThis, { WorkerGlobalScope: class {}, self: globalThis })
  const code = await readPackaged('dist/face-api.esm.js')
  const library: FaceApi = await import(`data:text/javascript;base64,${code.toString('base64')}`)
  const tf = library.tf as any
  await tf.setBackend('cpu')
  const nets = {
    tiny_face_detector: library.nets.tinyFaceDetector,
    face_landmark_68: library.nets.faceLandmark68Net,
    face_recognition: library.nets.faceRecognitionNet,
  }
  for (const [name, net] of Object.entries(nets)) {
    const [{ weights }] = JSON.parse(String(await readPackaged(`model/${name}_model-weights_manifest.json`)))
    const bytes = new Uint8Array(await readPackaged(`model/${name}_model.bin`))
    net.loadFromWeightMap(tf.io.decodeWeights(bytes.buffer, weights))
  }
  return library
}

const loading = loadLibrary()

/**
 * Pixels to which a picture is shrunk to search it for a face. The first serves somebody at a station, the others find
 * what it misses: a face that fills the picture, as registered ones do, or one in bad light.
 */
const searchSizes = [416, 224, 160]

/** The numbers that stand for the clearest face of a picture; nothing without one, or for what is no picture. */
async function describeFace(library: FaceApi, picture: Uint8Array): Promise<Float32Array | undefined> {
  const pixels = await sharp(picture)
    .rotate()
    .resize(640, 640, { fit: 'inside' })
    .removeAlpha()
    .toColourspace('srgb')
    .raw()
    .toBuffer({ resolveWithObject: true })
    .catch(() => undefined)
  if (!pixels) return undefined
  const tensor = library.tf.tensor3d(pixels.data, [pixels.info.height, pixels.info.width, 3], 'int32')
  try {
    for (const inputSize of searchSizes) {
      const found = library.detectSingleFace(tensor, new library.TinyFaceDetectorOptions({ inputSize }))
      const face = await found.withFaceLandmarks().withFaceDescriptor().run()
      if (face) return face.descriptor
    }
    return undefined
  } catch {
    // Else this picture would be tried again for ever, and no later one of its company compared.
    return undefined
  } finally {
    tensor.dispose()
  }
}

process.on('message', async ([registered, photo]: [Uint8Array, Uint8Array]) => {
  const library = await loading
  const known = await describeFace(library, registered)
  const seen = known && (await describeFace(library, photo))
  process.send!({ distance: known && seen ? library.euclideanDistance(known, seen) : null })
})
process.on('disconnect', () => process.exit())
