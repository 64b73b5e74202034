/** Spots a slip of the thumb in the domain of an e-mail address. */

/** Of two that are equally near, the earlier is offered. */
export const COMMON_MAIL_DOMAINS: readonly string[] = [
  'gmail.com',
  'yahoo.com',
  'hotmail.com',
  'outlook.com',
  'icloud.com',
  'live.com',
]

/** The address with the common domain that is one or two edits from its own, or null. */
export function suggestEmail(typed: string): string | null {
  const address = typed.trim()
  const at = address.lastIndexOf('@')
  const domain = address.slice(at + 1).toLowerCase()
  if (at < 1 || !domain) return null

  const distances = COMMON_MAIL_DOMAINS.map((common) => distance(domain, common))
  const least = Math.min(...distances)
  if (least === 0 || least > 2) return null
  return `${address.slice(0, at)}@${COMMON_MAIL_DOMAINS[distances.indexOf(least)]}`
}

/** The fewest insertions, deletions and substitutions that turn one text into the other. */
export function distance(a: string, b: string): number {
  // One row of the table at a time, without its first column, which only counts the rows.
  let row = Array.from({ length: b.length }, (_, column) => column + 1)
  for (let line = 0; line < a.length; line += 1) {
    let diagonal = line
    let beside = line + 1
    row = row.map((above, column) => {
      beside = Math.min(above + 1, beside + 1, diagonal + (a[line] === b[column] ? 0 : 1))
      diagonal = above
      return beside
    })
  }
  return row.at(-1) ?? a.length
}
