/** Whose day the page shows. Only whoever sees the reports may ask for another's. */

type Choice = {
  readonly seesReports: boolean
  /** On the page, and in the link that opened it. */
  readonly picked: string | undefined
  readonly asked: string | undefined
  /** The user himself, where he works as a rep. */
  readonly ownUid: string | undefined
  readonly actingUid: string | undefined
  /** Whoever is listed first. */
  readonly first: string | undefined
}

export function shownRep({
  seesReports,
  picked,
  asked,
  ownUid,
  actingUid,
  first,
}: Choice): string | undefined {
  if (!seesReports) return ownUid ?? actingUid
  return picked || asked || ownUid || first
}
