import { useLayoutEffect, useRef, useState } from 'react'
import { type LayoutChangeEvent, PixelRatio, type View } from 'react-native'

import { figureSize } from './figureSize'

/**
 * The size at which a figure fits into the view that `place` is spread on. That view must take its width from
 * what stands around it, and not from the figure. `beside` is what else stands there, in points.
 */
export function useFigureFit<Place = View>(figure: string, fullSize: number, beside = 0) {
  const ref = useRef<Place>(null)
  const [width, setWidth] = useState<number>()

  // Known before the first paint, or a long amount would be seen to shrink.
  useLayoutEffect(() => setWidth(widthNow(ref.current)), [])

  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width)
  // A phone draws all text as much larger as its owner has asked for.
  const size = width ? figureSize(figure, fullSize, width / PixelRatio.getFontScale() - beside) : fullSize
  return { size, place: { ref, onLayout } }
}

type Element = { getBoundingClientRect?: () => { readonly width: number } }

function widthNow(element: unknown): number | undefined {
  return (element as Element | null)?.getBoundingClientRect?.().width
}
