/** Which players of films this device has. Asking loads none of them. */

/** One that plays a file by its address. */
export function hasVideoPlayer(): boolean {
  return true
}

/** One that shows a page of the web, which plays the film itself. */
export function hasWebPlayer(): boolean {
  return true
}
