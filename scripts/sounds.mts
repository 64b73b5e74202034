/** The till's two sounds, as `npm run artwork` writes them: a short beep for what was found, a low tone for what was not. */
import { mkdirSync, writeFileSync } from 'node:fs'

const FOLDER = 'src/ui/assets/sounds'
const PER_SECOND = 16_000

type Tone = { readonly hertz: number; readonly seconds: number; readonly loudness: number }

/** Swells and fades for a moment: a tone that is cut off clicks. */
const FADE_SECONDS = 0.012

function waveOf({ hertz, seconds, loudness }: Tone): Int16Array {
  return Int16Array.from({ length: PER_SECOND * seconds }, (_, at) => {
    const time = at / PER_SECOND
    const swell = Math.min(1, time / FADE_SECONDS, (seconds - time) / FADE_SECONDS)
    const turns = 2 * Math.PI * hertz * time
    // A little of the octave above carries it through a noisy shop.
    return 32_767 * loudness * swell * (0.8 * Math.sin(turns) + 0.2 * Math.sin(2 * turns))
  })
}

/** One channel of 16 bits, uncompressed. */
function wavFile(tone: Tone): Buffer {
  const samples = Buffer.from(waveOf(tone).buffer)
  const header = Buffer.alloc(44)
  header.write('RIFF', 0)
  header.writeUInt32LE(36 + samples.length, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(PER_SECOND, 24)
  header.writeUInt32LE(PER_SECOND * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}

mkdirSync(FOLDER, { recursive: true })
writeFileSync(`${FOLDER}/scan-ok.wav`, wavFile({ hertz: 1_760, seconds: 0.09, loudness: 0.5 }))
writeFileSync(`${FOLDER}/scan-miss.wav`, wavFile({ hertz: 220, seconds: 0.3, loudness: 0.7 }))
