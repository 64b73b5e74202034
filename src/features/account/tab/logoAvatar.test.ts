/*
 * Tests the choice of ground and box for a logo, then the frame that places it in a circle. The
 * images are made point by point, with the mark well away from the edges, so the ring that
 * `logoAvatar` inspects holds only the ground.
 */
import type { RgbaImage } from '@/core/settings/stampInk'
import { logoAvatar, logoAvatarFrame } from './logoAvatar'

type Colour = readonly [number, number, number, number]

const CLEAR: Colour = [0, 0, 0, 0]
const BLACK: Colour = [0, 0, 0, 255]
const WHITE: Colour = [255, 255, 255, 255]
const GREEN: Colour = [11, 110, 79, 255]

/** 64 × 32 points, with a mark of 20 × 10 in it. */
function aLogo(ground: (x: number, y: number) => Colour, mark: Colour): RgbaImage {
  const [width, height] = [64, 32]
  const isMark = (x: number, y: number) => x >= 30 && x < 50 && y >= 8 && y < 18
  const points = Array.from({ length: width * height }, (_, at) => {
    const [x, y] = [at % width, Math.floor(at / width)]
    return isMark(x, y) ? mark : ground(x, y)
  })
  // Flattening the points gives four bytes for each, in the order red, green, blue, alpha.
  return { data: new Uint8ClampedArray(points.flat()), width, height }
}

const MARK = { x: 30, y: 8, w: 20, h: 10 }
const WHOLE = { x: 0, y: 0, w: 64, h: 32 }
/**
 * Opaque points whose colours jump from one to the next, so the edge strays far from its mean and
 * counts as busy.
 */
const noisy = (x: number, y: number): Colour => [(x * 97) % 256, (y * 61) % 256, (x * y * 31) % 256, 255]

it.each([
  { logo: 'a black mark alone', image: aLogo(() => CLEAR, BLACK), background: '#ffffff', box: MARK },
  { logo: 'a white mark alone', image: aLogo(() => CLEAR, WHITE), background: '#14171f', box: MARK },
  { logo: 'nothing at all', image: aLogo(() => CLEAR, CLEAR), background: '#ffffff', box: WHOLE },
  { logo: 'a mark on a colour', image: aLogo(() => GREEN, WHITE), background: '#0b6e4f', box: MARK },
  { logo: 'a photo', image: aLogo(noisy, WHITE), box: WHOLE, fit: 'cover' },
])('puts $logo on a ground that shows it', ({ image, logo: _, fit = 'contain', ...rest }) => {
  // `toMatchObject` lets unlisted fields pass, so the photo needs no expected background. The
  // empty logo ties at zero on both grounds, and a tie goes to white.
  expect(logoAvatar(image)).toMatchObject({ ...rest, fit })
})

it('centres the mark in the circle, and lets a photo fill it', () => {
  const size = { width: 64, height: 32 }
  const { left, top, width } = logoAvatarFrame({ fit: 'contain', box: MARK }, size, 100)
  // The longer side of the mark takes 68 of the 100 points: 68 / 20 gives a scale of 3.4. Its
  // middle, (40, 13), then lands at (50, 50).
  const scale = width / size.width
  expect(MARK.w * scale).toBeCloseTo(68)
  expect([left + 40 * scale, top + 13 * scale]).toEqual([expect.closeTo(50), expect.closeTo(50)])
  // Covering scales by the shorter side, 100 / 32 = 3.125. The picture becomes 200 wide, so 50
  // hang over on the left.
  expect(logoAvatarFrame({ fit: 'cover', box: WHOLE }, size, 100)).toMatchObject({ height: 100, left: -50 })
})
