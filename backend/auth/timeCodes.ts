import { createHmac, randomBytes } from "node:crypto";

/** Time codes as authenticator applications make them (RFC 6238 with its usual settings). */
export const TIME_CODE = { hashingAlgorithm: "SHA1", digits: 6, stepSeconds: 30 } as const;

const BASE32_LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";
const SECRET_LENGTH = 32;
/** By how many steps a phone's clock may be wrong, in either direction. */
const TOLERANCE_STEPS = 1;

export function createSecret(): string {
  return Array.from(randomBytes(SECRET_LENGTH), (byte) => BASE32_LETTERS[byte % BASE32_LETTERS.length]).join("");
}

export function timeCodeAt(secret: string, timeMs: number): string {
  return codeOfStep(secret, stepAt(timeMs));
}

/**
 * Returns the time step of the typed code. It has to be close to the present, and later than the last one that was
 * used.
 */
export function findStep(secret: string, code: string, lastUsedStep = 0): number | undefined {
  const now = stepAt(Date.now());
  for (let step = Math.max(now - TOLERANCE_STEPS, lastUsedStep + 1); step <= now + TOLERANCE_STEPS; step++) {
    if (codeOfStep(secret, step) === code) return step;
  }
  return undefined;
}

function stepAt(timeMs: number): number {
  return Math.floor(timeMs / 1000 / TIME_CODE.stepSeconds);
}

function codeOfStep(secret: string, step: number): string {
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(step));
  const hash = createHmac("sha1", decodeBase32(secret)).update(counter).digest();
  const offset = (hash.at(-1) ?? 0) & 0xf;
  const number = hash.readUInt32BE(offset) & 0x7fffffff;
  return String(number % 10 ** TIME_CODE.digits).padStart(TIME_CODE.digits, "0");
}

function decodeBase32(text: string): Buffer {
  const bits = Array.from(text, (letter) => BASE32_LETTERS.indexOf(letter).toString(2).padStart(5, "0")).join("");
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)));
}
