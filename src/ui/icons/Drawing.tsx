import { type JsxAST, parse, SvgAst } from 'react-native-svg'

type DrawingProps = { svg: string; size: number; color?: string }

const parsed = new Map<string, JsxAST | null>()

/** Draws SVG markup as decoration. Each text is parsed once, however many rows show it. */
export function Drawing({ svg, size, color }: DrawingProps) {
  if (!parsed.has(svg)) parsed.set(svg, parse(svg))
  const override = { width: size, height: size, color, style: FIXED, 'aria-hidden': true }
  return <SvgAst ast={parsed.get(svg) ?? null} override={override} />
}

const FIXED = { flexShrink: 0 }
