import { font } from './tokens'

/** The file behind each face, as drawn by `npm run artwork`. */
export const FACE_FILES: Readonly<Record<string, number>> = {
  [font.regular]: require('@/ui/assets/faces/text.woff2'),
  [font.bold]: require('@/ui/assets/faces/textBold.woff2'),
  [font.figure]: require('@/ui/assets/faces/figures.woff2'),
  [font.figureBold]: require('@/ui/assets/faces/figuresBold.woff2'),
}
