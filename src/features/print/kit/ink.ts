/** Which colours can be read on which. The thresholds are those of the web's accessibility guidelines. */
import { roundHalfUp } from '@/core/values/numbers'

export const INK = '#12211b'
export const PAPER = '#ffffff'

const READABLE = 4.5
const LARGEST_STEPS = 10

type Channels = readonly [red: number, green: number, blue: number]

function channelsOf(colour: string): Channels {
  const digits = colour.replace('#', '').trim()
  const six = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits
  const channelAt = (at: number) => Number.parseInt(six.slice(at, at + 2), 16) || 0
  return [channelAt(0), channelAt(2), channelAt(4)]
}

const pair = (channel: number) => channel.toString(16).padStart(2, '0')

export function colourOf([red, green, blue]: readonly [number, number, number, ...unknown[]]): string {
  return `#${[red, green, blue].map((channel) => pair(roundHalfUp(channel))).join('')}`
}

function mixed(colour: string, target: number, share: number): string {
  const [red, green, blue] = channelsOf(colour)
  const mix = (channel: number) => channel + (target - channel) * share
  return colourOf([mix(red), mix(green), mix(blue)])
}

/** From 0 for black to 1 for white. */
export function luminance(colour: string): number {
  const [red, green, blue] = channelsOf(colour).map((channel) => {
    const share = channel / 255
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  }) as unknown as Channels
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** From 1 for the same colour to 21 for black and white. */
export function contrast(a: string, b: string): number {
  const [light, dark] = [luminance(a), luminance(b)].sort((one, other) => other - one) as [number, number]
  return (light + 0.05) / (dark + 0.05)
}

const readsOn = (fill: string) => Math.max(contrast(fill, INK), contrast(fill, PAPER)) >= READABLE

const isLight = (fill: string) => contrast(fill, PAPER) <= contrast(fill, INK)

/** The colour of text on this ground. */
export function onFill(fill: string): typeof INK | typeof PAPER {
  return isLight(fill) ? INK : PAPER
}

/** Of what is said beside the main thing. */
export function onFillSoft(fill: string): string {
  return isLight(fill) ? 'rgba(18,33,27,.72)' : 'rgba(255,255,255,.85)'
}

export function readableOnPaper(colour: string): boolean {
  return contrast(colour, PAPER) >= READABLE
}

/** The colour itself where text reads on it, else the nearest lighter or darker one. */
export function readableFill(colour: string): string {
  if (readsOn(colour)) return colour
  const target = isLight(colour) ? 255 : 0
  const steps = Array.from({ length: LARGEST_STEPS }, (_, step) => mixed(colour, target, (step + 1) * 0.08))
  return steps.find(readsOn) ?? mixed(colour, target, 1)
}

/** The colour at a share of its strength, on white. What is no colour of six digits comes back as it is. */
export function pale(colour: string, strength: number): string {
  return /^#?[0-9a-f]{6}$/i.test(colour) ? mixed(colour, 255, 1 - strength) : colour
}

/** A colour goes into style text, so whatever is none counts as not chosen. */
export function chosenColour(colour: string | undefined): string | undefined {
  return colour && /^#[0-9a-f]{6}$/i.test(colour) ? colour : undefined
}
