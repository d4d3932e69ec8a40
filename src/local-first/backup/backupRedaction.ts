import { toText } from "../../core/rules/text";
import { finishInSlices, mapInSlices } from "../../core/runtime/slices";

/** The hash of a four-digit PIN gives the PIN away in a second, so it counts as one. */
const SECRET_NAMES = new Set(
  [
    "pin pinhash password passphrase credential credentials token secret authorizationheader bearertoken accesstoken",
    "refreshtoken idtoken clientsecret apikey invoiceapikey privatekey signingkey certificate certificatedata",
    "certificatepassword muiscapassword dianpassword accesscode sessionaccesskey",
  ].flatMap((line) => line.split(" ")),
);

const SECRET_ENDING =
  /(token|secret|password|passphrase|credentials?|privatekey|signingkey|apikey|accesscode|sessionaccesskey)$/;

const PAYMENT_TOKEN = /\bAPP_USR-[a-z\d-]+/gi;

const knownNames = new Map<string, boolean>();

/** `tokenStatus` and `passwordUpdatedAt` only tell about a secret: their names end in something else. */
function isSecretName(name: string): boolean {
  const known = knownNames.get(name);
  if (known !== undefined) return known;
  const plainName = name.replace(/[^a-z\d]/gi, "").toLowerCase();
  const isSecret = SECRET_NAMES.has(plainName) || SECRET_ENDING.test(plainName);
  knownNames.set(name, isSecret);
  return isSecret;
}

type Path = (string | number)[];

/** "collections.inventory[3].images[0]" */
export function formatPath(path: Path): string {
  return path.map((step, place) => (typeof step === "number" ? `[${step}]` : `${place ? "." : ""}${step}`)).join("");
}

/**
 * Takes credentials out of what goes into a file, and remembers where they were. What holds none isn't copied: ten
 * thousands of sales are in a phone's memory once. The rest is as JSON holds it, so that it is the same when read again.
 */
export function createRedaction(root: string) {
  const path: Path = [root];
  const excludedPaths = new Set<string>();
  const ancestors = new Set<object>();

  /** Undefined for what has to go. */
  function redact(value: unknown, name: string): unknown {
    if (typeof value === "string") return name === "authorization" ? exclude() : maskPaymentTokens(value);
    if (typeof value === "number") return Number.isFinite(value) ? value : null;
    if (typeof value === "boolean" || value === null) return value;
    if (typeof value !== "object") return undefined;
    if ("toJSON" in value && typeof value.toJSON === "function") return redact(value.toJSON(), name);
    if (ancestors.has(value)) return "[circular]";
    ancestors.add(value);
    const copy = Array.isArray(value) ? redactList(value, name) : redactRecord(value);
    ancestors.delete(value);
    return copy;
  }

  function redactList(list: unknown[], name: string): unknown[] {
    const copies = list.map((item, place) => at(place, () => redact(item, name)));
    return copies.every((copy, place) => copy === list[place]) ? list : copies.filter((copy) => copy !== undefined);
  }

  function redactRecord(record: object): object {
    let isSame = true;
    const copy: Record<string, unknown> = {};
    for (const [name, value] of Object.entries(record)) {
      const redacted = at(name, () => (isSecretName(name) ? exclude() : redact(value, name)));
      if (redacted !== value || redacted === undefined) isSame = false;
      if (redacted !== undefined) Object.defineProperty(copy, name, { value: redacted, ...ORDINARY });
    }
    return isSame ? record : copy;
  }

  function at<Result>(step: string | number, work: () => Result): Result {
    path.push(step);
    const result = work();
    path.pop();
    return result;
  }

  function exclude(): undefined {
    excludedPaths.add(formatPath(path));
  }

  function redactMember<Value>(value: Value, ...place: Path): Value {
    const length = path.length;
    path.push(...place);
    const copy = redact(value, toText(place.findLast((step) => typeof step === "string")));
    path.length = length;
    return copy as Value;
  }

  return {
    /** Of the member with this path below the root. */
    redact: redactMember,
    /** The same for ten thousands of records, while the page goes on answering. */
    async redactRecords<Row extends object>(records: Row[], ...place: Path): Promise<Row[]> {
      let index = 0;
      return finishInSlices(mapInSlices(records, (record) => redactMember(record, ...place, index++)));
    },
    listExcludedPaths: () => [...excludedPaths].sort(),
  };
}

/** A member named "__proto__" in somebody's file stays a member. */
const ORDINARY = { enumerable: true, configurable: true, writable: true };

const maskPaymentTokens = (text: string) =>
  text.length > 8 && /app_usr-/i.test(text) ? text.replace(PAYMENT_TOKEN, "[mp-token-redacted]") : text;

export function redactBackupPayload<Value>(value: Value, root: string): { value: Value; excludedPaths: string[] } {
  const redaction = createRedaction(root);
  return { value: redaction.redact(value), excludedPaths: redaction.listExcludedPaths() };
}
