/*
 * Sends handwritten requests that a proper client would not send, and checks that the backend
 * refuses them with the right status and stores nothing. The helpers build bodies in the
 * protocol's JSON, and the table varies them one mistake at a time. The last tests turn to the
 * streaming channel: a token that ended, an unknown session and a client that vanished.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { ChannelSession } from "./channelSession";

const ROOT = "projects/quorvi-local/databases/(default)/documents";
const LISTEN = "google.firestore.v1.Firestore/Listen/channel";

let backend: Backend;
let headers: Record<string, string>;
let shop: string;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  const { auth, uid } = await connectClient(backend, { email: "careless@quorvi.test" });
  headers = { Authorization: `Bearer ${await auth.currentUser?.getIdToken()}` };
  shop = `artifacts/QUORVI/accounts/${uid}/public/data`;
});
afterAll(() => backend.close());

const post = (path: string, body: string) => fetch(`${backend.url}/${path}`, { method: "POST", headers, body });

/**
 * The id goes into the name unchecked, so that a case can pass a line break or a further slash.
 */
const write = (fields: object, id = "d1") => ({
  writes: [{ update: { name: `${ROOT}/${shop}/sales/${id}`, fields } }],
});
/**
 * The given query is spread last, so a case can replace the collection, as the one with a
 * collection group does.
 */
const ask = (structuredQuery: object) => ({
  structuredQuery: { from: [{ collectionId: "sales" }], ...structuredQuery },
});
const compare = (op: string, value: object, fieldPath = "total") => ({
  fieldFilter: { field: { fieldPath }, op, value },
});
/**
 * Repeats one value, so a list of 31 equal values still has to count as 31.
 */
const list = (count: number, value: object = { integerValue: "1" }) => ({
  arrayValue: { values: Array.from({ length: count }, () => value) },
});
const all = (...filters: object[]) => ({ compositeFilter: { op: "AND", filters } });
const by = (fieldPath: string, direction = "ASCENDING") => ({ field: { fieldPath }, direction });

/** Returns JSON with arrays nested so deeply that no stack could hold them. */
const bottomless = (depth = 100_000) =>
  `${'{"arrayValue":{"values":['.repeat(depth)}{"nullValue":null}${"]}}".repeat(depth)}`;

// Bodies are functions, so the huge ones are built only when their case runs. Many cases lie just
// past a limit: 751 times "ñ" is 1,502 bytes, two lists of 6 values make 36 combinations, and
// eleven notes of 1,000,000 letters exceed 10,485,760 bytes while each alone fits into a document.
// The "__proto__" field comes from JSON.parse because an object literal would set the prototype
// instead of adding a field.
test.each<[status: string, what: string, verb: string, body: () => unknown]>([
  ["INVALID_ARGUMENT", "no JSON", "commit", () => "{"],
  ["INVALID_ARGUMENT", "no writes", "commit", () => ({})],
  ["INVALID_ARGUMENT", "a write of nothing", "commit", () => ({ writes: [null] })],
  ["INVALID_ARGUMENT", "a value of no kind", "commit", () => write({ total: 5 })],
  ["INVALID_ARGUMENT", "a whole number with letters", "commit", () => write({ total: { integerValue: "5e9" } })],
  [
    "INVALID_ARGUMENT",
    "a value without a floor",
    "commit",
    () => JSON.stringify(write({ total: 0 })).replace("0}", `${bottomless()}}`),
  ],
  ["INVALID_ARGUMENT", "a name without a floor", "commit", () => `{"writes":[{"delete":${bottomless()}}]}`],
  [
    "INVALID_ARGUMENT",
    "a document without an end",
    "commit",
    () => write({ note: { stringValue: "ñ".repeat(600_000) } }),
  ],
  ["INVALID_ARGUMENT", "an id on two lines", "commit", () => write({}, "a\nb")],
  ["INVALID_ARGUMENT", "half a character in an id", "commit", () => write({}, "\ud83d")],
  ["INVALID_ARGUMENT", "the path of a collection", "commit", () => write({}, "d1/more")],
  [
    "INVALID_ARGUMENT",
    "a field that belongs to Firestore",
    "commit",
    () => write(JSON.parse('{"__proto__":{"nullValue":null}}')),
  ],
  ["INVALID_ARGUMENT", "a list in a list", "commit", () => write({ prices: list(1, list(0)) })],
  [
    "INVALID_ARGUMENT",
    "a document too large by its name",
    "commit",
    () => write({ note: { stringValue: "n".repeat(1024 * 1024 - 60) } }),
  ],
  ["INVALID_ARGUMENT", "a field with an endless name", "commit", () => write({ ["ñ".repeat(751)]: list(0) })],
  [
    "INVALID_ARGUMENT",
    "more than ten megabytes",
    "commit",
    () => ({ writes: Array.from({ length: 11 }, () => write({ note: { stringValue: "n".repeat(1e6) } }).writes[0]) }),
  ],
  ["INVALID_ARGUMENT", "no query", "runQuery", () => ({})],
  [
    "INVALID_ARGUMENT",
    "an unknown filter",
    "runQuery",
    () => ask({ where: { fieldFilter: { field: { fieldPath: "a" }, op: "constructor", value: { nullValue: null } } } }),
  ],
  ["INVALID_ARGUMENT", "31 values", "runQuery", () => ask({ where: compare("IN", list(31)) })],
  ["INVALID_ARGUMENT", "11 values to leave out", "runQuery", () => ask({ where: compare("NOT_IN", list(11)) })],
  [
    "INVALID_ARGUMENT",
    "36 ways to pass",
    "runQuery",
    () => ask({ where: all(compare("IN", list(6)), compare("IN", list(6), "tip")) }),
  ],
  [
    "INVALID_ARGUMENT",
    "two lists to search",
    "runQuery",
    () => ask({ where: all(compare("ARRAY_CONTAINS", list(0)), compare("ARRAY_CONTAINS_ANY", list(2))) }),
  ],
  [
    "INVALID_ARGUMENT",
    "a long text to compare with",
    "runQuery",
    () => ask({ where: compare("EQUAL", { stringValue: "n".repeat(1_500) }) }),
  ],
  ["INVALID_ARGUMENT", "one order twice", "runQuery", () => ask({ orderBy: [by("total"), by("total")] })],
  ["INVALID_ARGUMENT", "an order behind the name", "runQuery", () => ask({ orderBy: [by("__name__"), by("total")] })],
  ["FAILED_PRECONDITION", "the last names", "runQuery", () => ask({ orderBy: [by("__name__", "DESCENDING")] })],
  ["FAILED_PRECONDITION", "an order without index", "runQuery", () => ask({ orderBy: [by("total"), by("tip")] })],
  ["INVALID_ARGUMENT", "a negative limit", "runQuery", () => ask({ limit: -1 })],
  [
    "UNIMPLEMENTED",
    "a collection group",
    "runQuery",
    () => ask({ from: [{ collectionId: "sales", allDescendants: true }] }),
  ],
  ["UNIMPLEMENTED", "an unknown call", "makeCoffee", () => ({})],
])("%s answers a request with %s", async (status, _what, verb, body) => {
  const sent = body();
  // A query is addressed to the document or path above its collection, while the other calls go to
  // the root and name full paths themselves.
  const place = verb === "runQuery" ? `${ROOT}/${shop}` : ROOT;
  // A text is sent as it is, since it may be broken JSON or nested too deeply for JSON.stringify.
  const response = await post(`v1/${place}:${verb}`, typeof sent === "string" ? sent : JSON.stringify(sent));
  expect(await response.json()).toMatchObject({ error: { status } });
  // Reads the table directly, past all access rules. It must be empty after each case, including
  // those whose request held several writes.
  expect([...backend.database.rows(`documents/${shop}/sales`)]).toEqual([]);
});

test("a stream that is opened with a token that ended says so", async () => {
  const message = encodeURIComponent(JSON.stringify({ addTarget: { targetId: 2 } }));
  // The channel carries the client's headers as text inside the form body. This token counts,
  // although the POST itself has a valid one in its HTTP headers.
  const token = encodeURIComponent("Authorization:Bearer ended\r\n");
  const opened = await post(LISTEN, `headers=${token}&count=1&ofs=0&req0___data__=${message}`);
  const sessionId = opened.headers.get("X-HTTP-Session-Id");
  // Opening only yields a session id, and the refusal arrives on this second request. AID=0
  // confirms message 0, so the error is expected as message 1.
  const answer = await fetch(`${backend.url}/${LISTEN}?SID=${sessionId}&AID=0&CI=1&RID=rpc`);
  // Each chunk begins with its length in digits and a line break. Reading the text to its end also
  // shows that the backend ends the response.
  expect(await answer.text()).toMatch(/^\d+\n\[\[1,\[\{"error":\{"code":401,"status":"UNAUTHENTICATED"/);
});

test("a session that is over answers so that the client opens a new one", async () => {
  const response = await post(`${LISTEN}?SID=over`, "count=0");
  expect(response.status).toBe(400);
  // The client recognizes a lost session by this text together with status 400.
  expect(await response.text()).toContain("Unknown SID");
});

test("a session is forgotten a minute after its client vanished", () => {
  // Has to come before the session is created, or its timer would run on the real clock.
  vi.useFakeTimers();
  const [close, forget] = [vi.fn(), vi.fn()];
  new ChannelSession(() => ({ receive: vi.fn(), close }), forget);
  // No request ever reaches this session, so its time runs from its creation: nothing has happened
  // at 59 seconds, and at 61 it is closed and forgotten, once each.
  vi.advanceTimersByTime(59_000);
  expect(close).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2_000);
  expect(close).toHaveBeenCalledOnce();
  expect(forget).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
