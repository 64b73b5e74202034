import { type StyleProp, View, type ViewStyle } from 'react-native'

import { Num } from './Num'
import type { TextProps } from './Text'
import { useFigureFit } from './useFigureFit'

type FittedNumProps = Pick<TextProps, 'bold' | 'tone' | 'align' | 'size'> & {
  children: string
  /** That of its place, which is as wide as what stands around it allows. */
  style?: StyleProp<ViewStyle>
}

/** A figure that is drawn smaller where its place is too narrow for it, rather than broken or cut. */
export function FittedNum({ children, size: fullSize = 15, style, ...look }: FittedNumProps) {
  const { size, place } = useFigureFit(children, fullSize)
  return (
    <View {...place} style={style}>
      <Num {...look} size={size} numberOfLines={1}>
        {children}
      </Num>
    </View>
  )
}
