import { type CredentialMode, normalizeCredentialMode } from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";

/**
 * PINs and passwords of profiles are stored as salted, slow hashes: "pbkdf2-sha256$<rounds>$<salt>$<hash>", with salt
 * and hash in Base64. The cloud's functions use the same format.
 */
const SCHEME = "pbkdf2-sha256";
const STORED_HASH = /^pbkdf2-sha256\$([1-9]\d{0,6})\$([A-Za-z\d+/]{22}==)\$([A-Za-z\d+/]{43}=)$/;
const ROUNDS = 600_000;
const SALT_BYTES = 16;
const HASH_BITS = 256;

export async function hashCredential(credential: string): Promise<string> {
  const salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES));
  return [SCHEME, ROUNDS, toBase64(salt), toBase64(await derive(credential, salt, ROUNDS))].join("$");
}

interface CredentialCheck {
  isCorrect: boolean;
  /**
   * Set when the profile still holds its PIN in the format of older versions. Save this hash in its place, and remove
   * `pin`.
   */
  nextPinHash?: string;
}

export async function checkCredential(
  { pinHash, pin }: Pick<TeamProfile, "pinHash" | "pin">,
  credential: string,
): Promise<CredentialCheck> {
  const stored = pinHash || pin;
  if (!stored || !credential) return { isCorrect: false };
  // A PIN that is stored as plain text is hashed before comparing, so that the duration of the check reveals nothing
  // about it.
  const hash = pinHash || STORED_HASH.test(stored) ? stored : await hashCredential(stored);
  const isCorrect = await matchesHash(hash, credential);
  return isCorrect && !pinHash ? { isCorrect, nextPinHash: hash } : { isCorrect };
}

export function hasCredential({ pinHash, pin }: Pick<TeamProfile, "pinHash" | "pin">): boolean {
  return Boolean(pinHash || pin);
}

/** Returns true when the profile can keep its PIN or password, although the store may now require another kind. */
export function hasCredentialOfMode(profile: TeamProfile, storeMode: CredentialMode): boolean {
  return hasCredential(profile) && normalizeCredentialMode(profile.securityMode || storeMode) === storeMode;
}

/** Returns false for every credential when the hash is damaged or has an unknown format. */
async function matchesHash(stored: string, credential: string): Promise<boolean> {
  const [, rounds, salt, hash] = STORED_HASH.exec(stored) ?? [];
  if (!salt || !hash) return false;
  const expected = fromBase64(hash);
  const actual = new Uint8Array(await derive(credential, fromBase64(salt), Number(rounds)));
  // Every byte is compared, even after a difference, so that the duration reveals nothing.
  return expected.reduce((difference, byte, index) => difference | (byte ^ (actual[index] ?? 0)), 0) === 0;
}

async function derive(credential: string, salt: Uint8Array<ArrayBuffer>, iterations: number): Promise<ArrayBuffer> {
  const key = await crypto.subtle.importKey("raw", new TextEncoder().encode(credential), "PBKDF2", false, [
    "deriveBits",
  ]);
  return crypto.subtle.deriveBits({ name: "PBKDF2", hash: "SHA-256", salt, iterations }, key, HASH_BITS);
}

function toBase64(bytes: ArrayBuffer | Uint8Array): string {
  return btoa(String.fromCharCode(...new Uint8Array(bytes)));
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}
