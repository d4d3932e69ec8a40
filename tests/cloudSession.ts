import type { BrowserContext } from "playwright-core";
import { inject } from "vitest";
import { localFunctionsPath } from "../src/core/settings/localProject";
import type { Person } from "./signIn";

interface CloudSession {
  localId: string;
  idToken: string;
  refreshToken: string;
  expiresIn: string;
}

/** Signs somebody in at the cloud, without a page. */
export function openSession({ name, email }: Person): Promise<CloudSession> {
  const identity = JSON.stringify({ sub: email, email, name, email_verified: true });
  const postBody = new URLSearchParams({ id_token: identity, providerId: "google.com" }).toString();
  const signIn = { postBody, requestUri: "http://localhost", returnSecureToken: true };
  return callCloud("identitytoolkit.googleapis.com/v1/accounts:signInWithIdp", signIn);
}

/** The function's answer, as the application gets it. */
export async function callFunction<Answer>(name: string, data: object, idToken?: string): Promise<Answer> {
  const { result } = await callCloud<{ result: Answer }>(`${localFunctionsPath}/${name}`, { data }, idToken);
  return result;
}

export async function callCloud<Answer>(path: string, body: object, idToken = ""): Promise<Answer> {
  const headers = { "Content-Type": "application/json", ...(idToken && { Authorization: `Bearer ${idToken}` }) };
  const response = await fetch(new URL(path, inject("backendUrl")), {
    method: "POST",
    headers,
    body: JSON.stringify(body),
  });
  if (!response.ok) throw new Error(`${path} answered ${await response.text()}`);
  return response.json() as Promise<Answer>;
}

/**
 * Somebody signed in on this device a moment ago: its next page begins with their session, which the cloud's SDK reads from
 * this entry.
 */
export async function leaveSession(device: BrowserContext, { name, email }: Person): Promise<void> {
  const { localId, idToken, refreshToken, expiresIn } = await openSession({ name, email });
  const expirationTime = Date.now() + Number(expiresIn) * 1_000;
  const user = {
    uid: localId,
    email,
    emailVerified: true,
    displayName: name,
    isAnonymous: false,
    providerData: [
      { providerId: "google.com", uid: email, displayName: name, email, phoneNumber: null, photoURL: null },
    ],
    stsTokenManager: { refreshToken, accessToken: idToken, expirationTime },
  };
  await device.addInitScript((session) => {
    // Once: whoever signs out stays so.
    if (localStorage.getItem("test-session")) return;
    localStorage.setItem("test-session", "left");
    localStorage.setItem("firebase:authUser:local:[DEFAULT]", session);
  }, JSON.stringify(user));
}
