import { useRestedText } from './useRestedText'

/** The first digits of a carton's price may be that of a piece. */
const TYPED_MS = 800

/** Whether somebody has typed another figure than the form had filled in, and is done with it. */
export const useIsTyped = (figure: string, filledIn?: string): boolean =>
  useRestedText(figure, TYPED_MS) === figure && figure !== filledIn
