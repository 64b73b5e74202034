import { Num } from '@/ui/text/Num'
import { Text, type TextProps } from '@/ui/text/Text'

type ReportFigureProps = Pick<TextProps, 'size' | 'bold' | 'tone' | 'align'> & { children: string }

const HAS_ARABIC = /[\u0600-\u06FF]/

/** A cell of a report is text already: this finds the face for it. */
export function ReportFigure({ children, ...look }: ReportFigureProps) {
  const Face = HAS_ARABIC.test(children) ? Text : Num
  return (
    <Face {...look} numberOfLines={1}>
      {children}
    </Face>
  )
}
