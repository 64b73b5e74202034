/** The three lines at the head of a home screen. */
type Occasion = {
  readonly person: string
  readonly shopName: string
  readonly dateLabel: string
  readonly hour: number
}

const DAWN = 5
const NOON = 12

export function greetingLines({ person, shopName, dateLabel, hour }: Occasion) {
  return {
    greeting: hour >= DAWN && hour < NOON ? 'صباح الخير' : 'مساء الخير',
    name: shopName || person,
    meta: person && shopName ? `${person} · ${dateLabel}` : dateLabel,
  }
}
