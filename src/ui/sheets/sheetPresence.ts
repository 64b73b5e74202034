/** When a sheet is on screen, given what its owner wants and whether its page is in front. */

export type WhenAway = 'close' | 'hide'

export function sheetOnScreen(visible: boolean, pageFocused: boolean): boolean {
  return visible && pageFocused
}

/**
 * "enter" brings a fresh card, also while the last one is still leaving. "drop" removes the sheet at once:
 * nothing may linger over another page. A sheet that its owner closes needs neither, and plays its exit.
 */
export function sheetTransition(
  wasOpen: boolean,
  open: boolean,
  pageFocused: boolean,
  mounted: boolean,
): 'enter' | 'drop' | undefined {
  if (open && !wasOpen) return 'enter'
  return mounted && !pageFocused ? 'drop' : undefined
}

export function closeOnFocusChange(
  wasFocused: boolean,
  pageFocused: boolean,
  visible: boolean,
  whenAway: WhenAway,
): boolean {
  return wasFocused && !pageFocused && visible && whenAway === 'close'
}
