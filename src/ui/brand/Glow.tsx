import { useId } from 'react'
import Svg, { Defs, Ellipse, RadialGradient, Stop } from 'react-native-svg'

type GlowProps = { width: number; height: number; color: string; opacity: number }

/** An ellipse of light: `opacity` at its centre, half of it halfway out, nothing at its edge. */
export function Glow({ width, height, color, opacity }: GlowProps) {
  const gradientId = `glow-${useId()}`
  return (
    <Svg width={width} height={height}>
      <Defs>
        <RadialGradient id={gradientId}>
          <Stop offset={0} stopColor={color} stopOpacity={opacity} />
          <Stop offset={0.5} stopColor={color} stopOpacity={opacity / 2} />
          <Stop offset={1} stopColor={color} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Ellipse cx={width / 2} cy={height / 2} rx={width / 2} ry={height / 2} fill={`url(#${gradientId})`} />
    </Svg>
  )
}
