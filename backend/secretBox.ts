import { createCipheriv, createDecipheriv, createHmac, randomBytes, scryptSync } from "node:crypto";
import type { Chance } from "./chance";
import { ServiceError } from "./errors";

const CIPHER = "aes-256-gcm";
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Encrypts texts, so that only those who have the key can read them, and nobody can change them unnoticed. */
export class SecretBox {
  private readonly key: Buffer;

  /** Takes a password, or the key itself. Without either, a key is drawn that is lost when this process ends. */
  constructor(
    key?: string | Buffer,
    private readonly draw: Chance["draw"] = randomBytes,
  ) {
    if (key instanceof Buffer) this.key = key;
    else this.key = key ? scryptSync(key, "quorvi-secrets", KEY_BYTES) : randomBytes(KEY_BYTES);
  }

  /**
   * Returns the same box for use in a database change. The change may run again, and then encrypts with the same random
   * bytes.
   */
  within(change: Pick<Chance, "draw">): SecretBox {
    return new SecretBox(this.key, (byteCount) => change.draw(byteCount));
  }

  seal(text: string): string {
    const nonce = this.draw(NONCE_BYTES);
    const cipher = createCipheriv(CIPHER, this.key, nonce);
    const content = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), content]).toString("base64");
  }

  open(sealed: string): string {
    const bytes = Buffer.from(sealed, "base64");
    const contentAt = NONCE_BYTES + TAG_BYTES;
    try {
      const decipher = createDecipheriv(CIPHER, this.key, bytes.subarray(0, NONCE_BYTES), { authTagLength: TAG_BYTES });
      decipher.setAuthTag(bytes.subarray(NONCE_BYTES, contentAt));
      return decipher.update(bytes.subarray(contentAt), undefined, "utf8") + decipher.final("utf8");
    } catch {
      const message = "Estos datos se guardaron con otra clave del servidor. Escríbelos otra vez.";
      throw new ServiceError("FAILED_PRECONDITION", message);
    }
  }

  /**
   * Returns a mark that is always the same for the same text. Without the key, nobody can find out the text from it,
   * even if there are only few possible texts.
   */
  mark(text: string): string {
    return createHmac("sha256", this.key).update(text).digest("base64url");
  }

  sealRecord(record: Readonly<Record<string, string>>): string {
    return this.seal(JSON.stringify(record));
  }

  openRecord<Name extends string>(sealed: string): Record<Name, string> {
    return JSON.parse(this.open(sealed)) as Record<Name, string>;
  }
}
