/** What every kind of printed document has in common. The kinds themselves stand in `documents.ts`. */
import type { ReactNode } from 'react'

import type { Paper, PaperPad } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import type { StampRecord } from '@/core/settings/stamp'
import type { PageBox } from './page/paper'

/** One stamp or signature, its image as a data address. */
export type PrintMark = Pick<StampRecord, 'placement' | 'scale' | 'kind'> & { readonly src: string }

/** What a sheet is drawn with, beside its own document. */
export type SheetSetting = {
  readonly settings: BusinessSettings
  readonly paper: Paper
  readonly box: PageBox
  /** Absent unless there are two copies, each with its name. */
  readonly copyLabel?: string
  /** The pre-printed pad that it goes onto. */
  readonly stationery?: PaperPad
  /** The business's type size: a sheet multiplies its own by it. */
  readonly k: number
  /** The height left on a page, so that a sheet can push its foot down. Absent on a roll. */
  readonly pageMm?: number
}

/** One kind of document: on which paper it goes, what it is called, and how it is drawn. */
export type DocumentKind<Doc> = {
  /** The paper for a job that asks for this one. */
  readonly paperFor: (asked: Paper, doc: Doc) => Paper
  /** What the first and the second copy are called. */
  readonly copyLabels: (doc: Doc) => readonly [string, string]
  readonly title: (doc: Doc, settings: BusinessSettings) => string
  /** Made from the title where absent. */
  readonly fileName?: (doc: Doc) => string
  /** Its pages are numbered. */
  readonly isNumbered?: true
  /** It is drawn on the pad itself, ready or not. */
  readonly triesPad?: true
  readonly draw: (doc: Doc, setting: SheetSetting) => ReactNode
}

export const FOR_CUSTOMER = ['نسخة الزبون', 'نسخة المحل'] as const
