/** Fits the terms that a business typed into the space that each paper has for them. */
import type { Paper } from '@/core/settings/documentDesign'
import { PAPER_LABEL } from '@/core/settings/papers'
import { counted, NOUNS } from '@/core/values/counted'
import { noteLines } from '@/core/values/noteLines'
import { sumOf } from '@/core/values/numbers'
import { isRoll } from '@/features/print/page/paper'

type Room = { readonly rows: number; readonly perRow: number }

/**
 * The counter's figures stay those of the normal size, even where `lines` is printed smaller or
 * cut.
 */
export type TermsFit = {
  /** How many rows they take at the normal size, and how many there are. */
  readonly rows: number
  readonly limit: Room
  readonly typed: number
  /** What is printed. */
  readonly lines: readonly string[]
  /** One step smaller. */
  readonly small: boolean
  readonly cut: boolean
  /**
   * How many of the typed lines are printed, counting one that was shortened.
   */
  readonly kept: number
}

type FitOptions = { readonly k?: number; readonly points?: boolean }

const room = (rows: number, perRow: number): Room => ({ rows, perRow })

/** At the normal size, and on sheets at a smaller one. */
const TERMS_LIMITS: Readonly<Record<Paper, readonly [normal: Room, smaller?: Room]>> = {
  a4: [room(6, 62), room(7, 68)],
  'a4-landscape': [room(4, 120), room(5, 132)],
  a5: [room(4, 40), room(5, 44)],
  'a5-landscape': [room(3, 58), room(4, 64)],
  '80mm': [room(4, 59)],
  '58mm': [room(3, 38)],
}

/** The papers that the settings tell the outcome for. */
export const TERMS_PAPERS: readonly Paper[] = ['a4', 'a5', '80mm', '58mm']

/**
 * Keeps a row usable when large type and bullets eat up its width.
 */
const FEWEST_PER_ROW = 12
const BULLET = 3
/**
 * Spaces and punctuation at the end go before the sign is added, so "ج." becomes "ج …".
 */
const TRAILING = /[\s.،,؛:…-]+$/

/** As a reader counts them. */
const lengthOf = (line: string) => Array.from(line).length

/**
 * Even an empty line takes up a row.
 */
const rowsOf = (line: string, { perRow }: Room) => Math.max(1, Math.ceil(lengthOf(line) / perRow))

/**
 * Larger type holds fewer characters to a row, while the number of rows stays. On 58mm at k 1.5
 * with points, 38 becomes 25 - 3 = 22.
 */
function scaled({ rows, perRow }: Room, { k = 1, points }: FitOptions): Room {
  const fitting = Math.floor(perRow / Math.max(0.5, k)) - (points ? BULLET : 0)
  return { rows, perRow: Math.max(FEWEST_PER_ROW, fitting) }
}

export function termsLines(text: string | undefined): string[] {
  return noteLines(text)
}

/**
 * Tries the normal size first, then the smaller one where the paper has it, and cuts only when
 * both are too tight.
 */
export function fitTerms(text: string | undefined, paper: Paper, options: FitOptions = {}): TermsFit {
  const lines = termsLines(text)
  const [normal, smaller] = TERMS_LIMITS[paper]
  const limit = scaled(normal, options)
  const rowsIn = (space: Room) => sumOf(lines, (line) => rowsOf(line, space))
  const known = { rows: rowsIn(limit), limit, typed: lines.length }
  const whole = { ...known, lines, cut: false, kept: lines.length }
  if (known.rows <= limit.rows) return { ...whole, small: false }

  const small = smaller && scaled(smaller, options)
  if (small && rowsIn(small) <= small.rows) return { ...whole, small: true }
  // Sheets are cut at the smaller size, which holds more; rolls have none and are cut at the
  // normal one.
  const kept = cutLines(lines, small ?? limit)
  return { ...known, lines: kept, small: Boolean(small), cut: true, kept: kept.length }
}

/**
 * Keeps lines while rows are left, shortens the one that overruns them, and drops the rest. The
 * sign goes on the last line kept, even if that line is whole, because something after it is
 * missing.
 */
function cutLines(lines: readonly string[], space: Room): string[] {
  const kept: string[] = []
  let left = space.rows
  for (const line of lines) {
    if (left === 0) break
    const rows = rowsOf(line, space)
    // The 2 leaves space for the " …" added at the end.
    kept.push(rows <= left ? line : shortened(line, left * space.perRow - 2))
    left = Math.max(0, left - rows)
  }
  const last = kept.pop() ?? ''
  return [...kept, `${last.replace(TRAILING, '')} …`]
}

/** Ends at a word, where that doesn't cost much. */
function shortened(line: string, length: number): string {
  // Cut by code points, so that no surrogate pair is split.
  const piece = Array.from(line).slice(0, length)
  const lastSpace = piece.lastIndexOf(' ')
  // Of 112 characters, the last space counts only past 89.6. Without one, lastSpace is -1 and the
  // whole piece stays.
  return piece.slice(0, lastSpace > piece.length * 0.8 ? lastSpace : undefined).join('')
}

export function termsCounter({ rows, limit }: TermsFit): string {
  return `${rows} من ${counted(limit.rows, NOUNS.line)}`
}

export function paperPhrase(paper: Paper): string {
  return `ورق ${isRoll(paper) ? paper.replace('mm', 'مم') : PAPER_LABEL[paper]}`
}

/**
 * `cut` must be asked first, since text cut on a sheet is also marked small.
 */
export function termsVerdict(
  fit: TermsFit,
  paper: Paper,
): { readonly tone: 'ok' | 'small' | 'cut'; readonly text: string } {
  const place = `على ${paperPhrase(paper)}`
  if (fit.cut) return { tone: 'cut', text: `${place} ${cutWords(fit)}` }
  if (fit.small) return { tone: 'small', text: `${place} يُطبع بخط أصغر قليلًا ليتّسع` }
  return { tone: 'ok', text: `${place} يُطبع كاملًا` }
}

function cutWords({ kept, typed }: TermsFit): string {
  // No line was dropped, so only the end of the last one is missing.
  if (kept === typed) return typed > 1 ? 'يُختصر السطر الأخير' : 'يُختصر النص'
  if (kept === 1) return 'يُطبع السطر الأول فقط'
  return kept === 2 ? 'يُطبع أول سطرين فقط' : `يُطبع أول ${counted(kept, NOUNS.line)} فقط`
}
