/*
 * Checks the digest against fixed values and against Node's own implementation.
 */
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import { digestSha256 } from "./sha256";

test.each([
  ["", "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"],
  ["abc", "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"],
  [
    "abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq",
    "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1",
  ],
])("%j has its published digest", (text, digest) => {
  expect(digestSha256(text)).toBe(digest);
});

test("texts of every length around a block's end have the digest that others compute", () => {
  for (let length = 50; length < 200; length++) {
    const text = "ñ🔥a".repeat(length).slice(0, length);
    // At 50 units the cut falls inside an emoji. Going through UTF-8 and back replaces the lone
    // half with U+FFFD, so both sides hash the same text, here 89 bytes.
    const wellFormed = Buffer.from(text).toString();
    expect(digestSha256(wellFormed)).toBe(createHash("sha256").update(wellFormed).digest("hex"));
  }
});
