function refuse(flow: string): never {
  throw new Error(
    `${flow} is a browser OAuth flow. On native, sign in with the platform sheet and pass the credential to signInWithCredential.`,
  )
}

/** What a client without Firebase's sign-in page has in place of the flows that open it. */
export const REFUSED_BROWSER_FLOWS = {
  signInWithPopup: () => refuse('signInWithPopup'),
  signInWithRedirect: () => refuse('signInWithRedirect'),
  getRedirectResult: () => refuse('getRedirectResult'),
}
