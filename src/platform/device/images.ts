/** Reading, cropping, resizing and encoding pictures. All measures are pixels. */
import { type DeviceFile, fileBody, held } from './files'
import { drawPicture, pixelsOf } from './pictureDrawing'
import type { PictureAnswer, PictureQuestion } from './pictureWorker'

export type ImageSize = { readonly width: number; readonly height: number }

export type ImageEdit = {
  /** Done first, measured from the top left corner. */
  readonly crop?: ImageSize & { readonly originX: number; readonly originY: number }
  readonly resize?: ImageSize
  readonly format: 'jpeg' | 'png' | 'webp'
  /** From 0 to 1. */
  readonly quality?: number
}

/** Four bytes for each point: red, green, blue and opacity, row by row from the top left corner. */
export type Pixels = ImageSize & { readonly data: Uint8ClampedArray }

/** A decoded picture. It takes much memory, so release it as soon as its copies are made. */
export type OpenImage = ImageSize & {
  /** Writes an edited copy to a temporary file. */
  save(edit: ImageEdit): Promise<DeviceFile>
  /** The picture itself, scaled to this width. */
  readPixels(width: number): Promise<Pixels>
  release(): void
}

/** Writes a PNG to a temporary file. */
export async function writePng({ data, width, height }: Pixels): Promise<DeviceFile> {
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')?.putImageData(new ImageData(new Uint8ClampedArray(data), width, height), 0, 0)
  return held('picture.png', await canvas.convertToBlob({ type: 'image/png' }))
}

/** The page of a built site names the script that works on photos beside it. */
const worker = 'document' in globalThis ? document.documentElement.dataset.pictureWorker : undefined

/** Fails for a picture that this device cannot decode. */
export async function openImage(file: DeviceFile): Promise<OpenImage> {
  const body = await fileBody(file)
  return worker ? openBeside(new Worker(worker), body) : openHere(body)
}

async function openHere(body: Blob): Promise<OpenImage> {
  const picture = await createImageBitmap(body)
  return {
    width: picture.width,
    height: picture.height,
    save: async (edit) => held(`picture.${edit.format}`, await drawPicture(picture, edit)),
    readPixels: async (width) => pixelsOf(picture, width),
    release: () => picture.close(),
  }
}

async function openBeside(helper: Worker, body: Blob): Promise<OpenImage> {
  const release = () => helper.terminate()
  try {
    const size = await askWorker<ImageSize>(helper, body)
    return {
      ...size,
      save: async (edit) => held(`picture.${edit.format}`, await askWorker<Blob>(helper, edit)),
      readPixels: (width) => askWorker<Pixels>(helper, { pixelsAt: width }),
      release,
    }
  } catch (error) {
    release()
    throw error
  }
}

/** One question at a time. */
function askWorker<Answer extends PictureAnswer>(helper: Worker, question: PictureQuestion): Promise<Answer> {
  return new Promise((resolve, reject) => {
    helper.onerror = reject
    helper.onmessage = ({ data }: MessageEvent<PictureAnswer>) =>
      'failed' in data ? reject(new Error(data.failed)) : resolve(data as Answer)
    helper.postMessage(question)
  })
}
