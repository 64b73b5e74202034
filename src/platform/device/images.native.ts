/*
 * Decodes a picture once at full size and makes edited copies and pixel readings from that one
 * image, each through a manipulation of its own. Copies leave as files; pixels take a detour over
 * a PNG file that is decoded in JavaScript. The images made on the way are released here, but the
 * opened one only by the caller's `release`, so `save` and `readPixels` must come before it.
 */
import { File } from 'expo-file-system'
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'

import { type DecodedPng, decode, encode } from 'fast-png'

import { described, writeTemporaryFile } from './files.native'
import type * as Images from './images'

const FORMATS = { jpeg: SaveFormat.JPEG, png: SaveFormat.PNG, webp: SaveFormat.WEBP }

export const openImage: typeof Images.openImage = async ({ uri }) => {
  const whole = await ImageManipulator.manipulate(uri).renderAsync()
  return {
    width: whole.width,
    height: whole.height,
    async save({ crop, resize, format, quality }) {
      const work = ImageManipulator.manipulate(whole)
      // Steps run in the order they are added, so the crop is measured in pixels of the full
      // picture.
      if (crop) work.crop(crop)
      if (resize) work.resize(resize)
      const edited = await work.renderAsync()
      try {
        const saved = await edited.saveAsync({ format: FORMATS[format], compress: quality })
        return described(`picture.${format}`, new File(saved.uri), `image/${format}`)
      } finally {
        edited.release()
        work.release()
      }
    },
    async readPixels(width) {
      // With the width alone given, the height follows in proportion.
      const work = ImageManipulator.manipulate(whole).resize({ width })
      const scaled = await work.renderAsync()
      try {
        const saved = new File((await scaled.saveAsync({ format: SaveFormat.PNG })).uri)
        const pixels = rgbaOf(decode(await saved.bytes()))
        saved.delete()
        return pixels
      } finally {
        scaled.release()
        work.release()
      }
    },
    release: () => whole.release(),
  }
}

export const writePng: typeof Images.writePng = async ({ data, width, height }) =>
  writeTemporaryFile('picture.png', 'image/png', new Uint8Array(encode({ data, width, height })))

/** Grey pictures have one channel for all three colours, and opaque ones none for their opacity. */
function rgbaOf({ data, width, height, depth, channels }: DecodedPng): Images.Pixels {
  // Samples of 16 bits reach 65535, and the clamped array would turn nearly all of them into 255.
  if (depth !== 8) throw new Error(`unsupported png depth: ${depth}`)
  const isGrey = channels < 3
  const rgba = new Uint8ClampedArray(width * height * 4)
  for (let point = 0; point < width * height; point++) {
    const from = point * channels
    for (let colour = 0; colour < 3; colour++) {
      rgba[point * 4 + colour] = data[isGrey ? from : from + colour] ?? 0
    }
    // An even channel count means that the last one is opacity. With two channels, point 5 starts
    // at 10: data[10] fills bytes 20 to 22 and data[11] becomes byte 23.
    rgba[point * 4 + 3] = channels % 2 === 0 ? (data[from + channels - 1] ?? 255) : 255
  }
  return { data: rgba, width, height }
}
