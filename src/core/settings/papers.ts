/** The papers that documents are printed on. */
import type { Paper } from './documentDesign'

export const PAPER_LABEL: Readonly<Record<Paper, string>> = {
  a4: 'A4',
  'a4-landscape': 'A4 بالعرض',
  a5: 'A5',
  'a5-landscape': 'A5 بالعرض',
  '80mm': 'رول 80 مم',
  '58mm': 'رول 58 مم',
}

/** In the order in which pickers list them. */
export const PAPERS = Object.keys(PAPER_LABEL) as readonly Paper[]

export const THERMAL_PAPERS: readonly Paper[] = ['80mm', '58mm']

export function isRollPaper(paper: Paper): boolean {
  return THERMAL_PAPERS.includes(paper)
}
