/** Reading, cropping, resizing and encoding pictures. All measures are pixels. */
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'

export type ImageSize = { readonly width: number; readonly height: number }

export type ImageEdit = {
  /** Done first, measured from the top left corner. */
  readonly crop?: ImageSize & { readonly originX: number; readonly originY: number }
  /** A side that is left out keeps the proportions. */
  readonly resize?: Partial<ImageSize>
  readonly format: keyof typeof FORMATS
  /** From 0 to 1. */
  readonly quality?: number
}

const FORMATS = { jpeg: SaveFormat.JPEG, png: SaveFormat.PNG, webp: SaveFormat.WEBP }

export async function imageSizeOf(uri: string): Promise<ImageSize> {
  const { width, height } = await ImageManipulator.manipulate(uri).renderAsync()
  return { width, height }
}

/** Writes an edited copy to a temporary file. */
export async function editImage(
  uri: string,
  { crop, resize, format, quality }: ImageEdit,
): Promise<ImageSize & { readonly uri: string }> {
  const work = ImageManipulator.manipulate(uri)
  if (crop) work.crop(crop)
  if (resize) work.resize(resize)
  const image = await work.renderAsync()
  return image.saveAsync({ format: FORMATS[format], compress: quality })
}
