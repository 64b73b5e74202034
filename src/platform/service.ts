/** The product's web service: the real one where the build has its settings, else the one built into the app. */
import { API_BASE } from './settings'

export type ServiceRequest = Pick<RequestInit, 'method' | 'headers' | 'body' | 'signal' | 'cache'>

type Send = (path: string, request: ServiceRequest) => Promise<Response>

// Expo's `fetch`, because the phone's own cannot read an answer while it streams.
const send: Send = process.env.EXPO_PUBLIC_FIREBASE_API_KEY
  ? (path, request) => require('expo/fetch').fetch(API_BASE + path, request)
  : async (path, request) => (await import('@/platform/local/service/router')).answerRequest(path, request)

/** Ends with the service's answer, whatever its status. Like `fetch`, it fails only when there is none. */
export async function sendToService(path: string, request: ServiceRequest = {}): Promise<Response> {
  // Joined to the address without its slash, a path could name another host and carry the token there.
  if (!path.startsWith('/')) throw new Error(`A path of the service begins with "/": ${path}`)
  return send(path, request)
}
