import { figureSize } from '@/ui/text/figureSize'
import { Num } from '@/ui/text/Num'
import { Text, type TextProps } from '@/ui/text/Text'

type ReportFigureProps = Pick<TextProps, 'bold' | 'tone' | 'align'> & {
  children: string
  size: number
  /** How wide its place is. A figure that is too long for it is drawn smaller, never cut. */
  room?: number
  lines?: number
}

const HAS_ARABIC = /[\u0600-\u06FF]/

/** What a report writes for a figure is text already, and may hold words: this finds the face for it. */
export function ReportFigure({ children, size, room, lines = 1, ...look }: ReportFigureProps) {
  const Face = HAS_ARABIC.test(children) ? Text : Num
  return (
    <Face {...look} size={room ? figureSize(children, size, room) : size} numberOfLines={lines}>
      {children}
    </Face>
  )
}
