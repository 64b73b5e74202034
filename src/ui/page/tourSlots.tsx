/** The places that a guided tour uses: a button in each page's header, and the parts that it points at. */
import { createContext, type ReactNode, use } from 'react'
import { View, type ViewProps } from 'react-native'

/** What is provided here is drawn in every page header, after the title. */
export const HeaderHelp = createContext<ReactNode>(null)

export function useHeaderHelp(): ReactNode {
  return use(HeaderHelp)
}

const anchors = new Map<string, View>()

/** The view that carries this id, while it is on screen. */
export function tourAnchorOf(id: string): View | undefined {
  return anchors.get(id)
}

/** Marks a part of a screen that a tour can point at. */
export function TourAnchor({ id, ...rest }: ViewProps & { id: string }) {
  const register = (view: View) => {
    anchors.set(id, view)
    return () => {
      if (anchors.get(id) === view) anchors.delete(id)
    }
  }
  // Android would fold a view that draws nothing into its parent, and it could not be measured.
  return <View {...rest} ref={register} collapsable={false} />
}
