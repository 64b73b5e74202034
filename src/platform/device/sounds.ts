/** Short sounds that accompany what the user does. None of them may ever get in its way: failures are ignored. */

export type Sound = {
  readonly play: () => void
  /** Frees what it holds. It is not played again. */
  readonly release: () => void
}

/** `file` is what `require` gives for a bundled sound. */
export function openSound(file: unknown): Sound {
  const audio = new Audio(String(file))
  return {
    play() {
      audio.currentTime = 0
      audio.play().catch(() => {})
    },
    release: () => audio.removeAttribute('src'),
  }
}

/** From now on sounds mix with those of other apps, and stay silent when the phone does. */
export const playPolitely: () => void = () => {}
