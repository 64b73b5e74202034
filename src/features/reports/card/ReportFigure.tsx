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

/** Before they grow smaller than this, a figure and its words take a line each. */
const SMALLEST_IN_ONE_LINE = 11

/** What a report writes for a figure is text already, and may hold words: this finds the face for it. */
export function ReportFigure({ children, size, room, lines = 1, ...look }: ReportFigureProps) {
  const hasWords = HAS_ARABIC.test(children)
  const Face = hasWords ? Text : Num
  const fitting = (figure: string) => (room ? figureSize(figure, size, room) : size)
  const inOneLine = fitting(children)
  // A loss would read as a profit if its last word, "بالسالب", were cut.
  const breaks = hasWords && inOneLine < SMALLEST_IN_ONE_LINE
  return (
    <Face
      {...look}
      size={breaks ? Math.min(...children.split(' ').map(fitting)) : inOneLine}
      numberOfLines={breaks ? undefined : lines}
    >
      {children}
    </Face>
  )
}
