/**
 * Works on one photo beside the page, which would else stand still for it. Nothing imports it: `npm run build` bundles
 * it, and `images.ts` starts one for each photo. It is sent the file first, and then one question after another.
 */
import type { ImageEdit, ImageSize, Pixels } from './images'
import { drawPicture, pixelsOf } from './pictureDrawing'

export type PictureQuestion = Blob | ImageEdit | { readonly pixelsAt: number }

export type PictureAnswer = ImageSize | Pixels | Blob | { readonly failed: string }

type Scope = {
  onmessage: (event: MessageEvent<PictureQuestion>) => void
  postMessage(answer: PictureAnswer): void
}

const scope = globalThis as unknown as Scope

let picture: ImageBitmap | undefined

async function answer(asked: PictureQuestion): Promise<PictureAnswer> {
  if (asked instanceof Blob) {
    picture = await createImageBitmap(asked)
    return { width: picture.width, height: picture.height }
  }
  if (!picture) return { failed: 'There is no picture yet' }
  return 'pixelsAt' in asked ? pixelsOf(picture, asked.pixelsAt) : drawPicture(picture, asked)
}

scope.onmessage = ({ data }) =>
  void answer(data)
    .catch((error) => ({ failed: String(error) }))
    .then((outcome) => scope.postMessage(outcome))
