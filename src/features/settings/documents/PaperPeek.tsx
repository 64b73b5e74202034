import { View } from 'react-native'

import type { Paper } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import type { PrintMark } from '@/features/print/document'
import type { PrintDoc } from '@/features/print/documents'
import { PaperPreview } from '@/features/print/PaperPreview'
import { useInvoice, useInvoices } from '@/store/views/invoices'
import { Segmented } from '@/ui/controls/Segmented'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { SAMPLE_INVOICE } from './sampleInvoice'

export const PEEK_PAPERS = [
  { value: 'a4', label: 'A4' },
  { value: 'a5', label: 'A5' },
  { value: '80mm', label: '80مم' },
  { value: '58mm', label: '58مم' },
] as const

export type PeekPaper = (typeof PEEK_PAPERS)[number]['value']

export function peekPaperOf(paper: Paper): PeekPaper {
  if (paper.startsWith('a5')) return 'a5'
  return paper === '80mm' || paper === '58mm' ? paper : 'a4'
}

/** The latest sale, or an example where there is none. Nothing while the books are loading. */
export function usePeekInvoice(): Extract<PrintDoc, { kind: 'invoice' }> | undefined {
  const documents = useInvoices()
  const latest = documents?.find(({ type }) => type === 'sale')
  const found = useInvoice(latest?.id)
  if (!documents || (latest && !found)) return undefined
  if (!found) return { kind: 'invoice', invoice: SAMPLE_INVOICE, payments: [] }
  const { invoice, payments } = found
  return { kind: 'invoice', invoice: { ...invoice, remaining: invoice.due }, payments }
}

type PaperPeekProps = {
  paper: PeekPaper
  onPaper: (paper: PeekPaper) => void
  /** As they would be after the change. */
  settings: BusinessSettings
  marks: readonly PrintMark[]
  /** What is being changed: the terms, or the stamp of this kind. */
  focus?: 'terms' | PrintMark['kind']
  height?: number
}

/** The business's own latest sale, printed with the settings that are being changed. */
export function PaperPeek({ paper, onPaper, settings, marks, focus, height = 360 }: PaperPeekProps) {
  const { c } = useTheme()
  const doc = usePeekInvoice()
  const selector = focus && (focus === 'terms' ? '[data-terms]' : `[data-mark="${focus}"]`)
  return (
    <View style={{ gap: 10 }}>
      <Segmented options={PEEK_PAPERS} value={paper} onChange={onPaper} />
      <PaperPreview
        doc={doc && { ...doc, marks }}
        settings={settings}
        paper={paper}
        focus={selector}
        style={{ height, borderRadius: radius, borderWidth: 1, borderColor: c.ruleSoft }}
      />
    </View>
  )
}
