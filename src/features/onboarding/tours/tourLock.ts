/** One tour at a time, on whatever screen: who holds the lock measures or shows. */
export type TourLock<Owner> = {
  /** False while another owner holds it. */
  readonly claim: (owner: Owner) => boolean
  readonly release: (owner: Owner) => void
  readonly holder: () => Owner | undefined
}

export function createTourLock<Owner>(): TourLock<Owner> {
  let holder: Owner | undefined
  return {
    claim(owner) {
      holder ??= owner
      return holder === owner
    },
    release(owner) {
      if (holder === owner) holder = undefined
    },
    holder: () => holder,
  }
}

type Start<Owner> = {
  readonly due: boolean
  readonly focused: boolean
  /** A sheet, a picker, a menu or an alert lies over the page. */
  readonly overlayOpen: boolean
  readonly holder: Owner | undefined
  readonly self: Owner
}

export function tourMayStart<Owner>({ due, focused, overlayOpen, holder, self }: Start<Owner>): boolean {
  return due && focused && !overlayOpen && (holder === undefined || holder === self)
}

export function tourOnScreen(hasSteps: boolean, due: boolean, focused: boolean): boolean {
  return hasSteps && due && focused
}
