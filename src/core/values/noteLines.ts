/** A note or a document's terms, as the lines that are shown: trimmed, and none of them empty. */
export function noteLines(text: string | null | undefined): string[] {
  return (text ?? '')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
}
