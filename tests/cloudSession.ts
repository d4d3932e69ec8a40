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

/** Signs somebody in at the cloud without a page. */
export function openSession({ name, email }: Person): Promise<CloudSession> {
  const identity = JSON.stringify({ sub: email, email, name, email_verified: true });
  const postBody = new URLSearchParams({ id_token: identity, providerId: "google.com" }).toString();
  const signIn = { postBody, requestUri: "http://localhost", returnSecureToken: true };
  return callCloud("identitytoolkit.googleapis.com/v1/accounts:signInWithIdp", signIn);
}

/** Calls a function and returns its answer in the form that the application gets. */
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

interface LeftSession {
  /** How long its pass has been over. The device, whose clock was ahead when it took it, doesn't know. */
  expiredMs?: number;
}

/** Returns this person's session as the cloud's SDK keeps it. */
export async function writeSession({ name, email }: Person, { expiredMs }: LeftSession = {}): Promise<string> {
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
    stsTokenManager: { refreshToken, accessToken: expiredMs ? agePass(idToken, expiredMs) : idToken, expirationTime },
  };
  return JSON.stringify(user);
}

/** Makes the device's next page begin with this person signed in. */
export async function leaveSession(device: BrowserContext, person: Person, state?: LeftSession): Promise<void> {
  await device.addInitScript(
    (session) => {
      // Only done once, so that somebody who signs out stays signed out.
      if (localStorage.getItem("test-session")) return;
      localStorage.setItem("test-session", "left");
      localStorage.setItem("firebase:authUser:local:[DEFAULT]", session);
    },
    await writeSession(person, state),
  );
}

function agePass(idToken: string, expiredMs: number): string {
  const [head = "", claims = "", signature = ""] = idToken.split(".");
  const exp = Math.floor((Date.now() - expiredMs) / 1000);
  const aged = { ...JSON.parse(Buffer.from(claims, "base64url").toString()), exp };
  return [head, Buffer.from(JSON.stringify(aged)).toString("base64url"), signature].join(".");
}
