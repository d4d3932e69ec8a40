import { isRecord } from "../../../src/core/rules/cloudValues";
import { devicesPath, renewAccess } from "../../deviceAccess/deviceAccess";
import type { PlainRecord } from "../../firestore/values";
import { accountDataPath } from "../../plainDocuments";
import {
  type Action,
  accountCollections,
  accountRows,
  groups,
  publicCollections,
  publicRows,
  type Row,
  sideCollections,
  sideRows,
  type Visitor,
  type VisitorName,
  visitorNames,
  visitors,
} from "./accessTable";
import { change, type FirestoreRequest, read, remove, search, write } from "./firestoreRequests";

/** A request by one visitor, and whether the table allows it. */
export interface AccessCase {
  what: string;
  visitor: VisitorName;
  isExpected: boolean;
}

export interface RecordCase extends AccessCase {
  request: FirestoreRequest;
}

/** The documents that exist before anybody asks, by their paths. */
export type Documents = Record<string, PlainRecord>;

/** Each visitor has a shop of their own, so that nobody is affected by what others have changed. */
export const ownerOf = (name: VisitorName) => `owner-${name}`;
export const uidOf = (name: VisitorName) => (name === "owner" ? ownerOf(name) : `visitor-${name}`);
const accountPath = (ownerUid: string) => `artifacts/QUORVI/accounts/${ownerUid}/`;

/**
 * Lists requests for everything that the table says, and the records that they are about. With `isShort`, each row is
 * tried with one of its collections, or with all of them if it is about adding. Only the visitors at its border try it,
 * except that everybody tries the first row of each table.
 */
export function listRecordCases({ isShort = false } = {}): { cases: RecordCase[]; documents: Documents } {
  const documents: Documents = {};
  for (const name of visitorNames) Object.assign(documents, openShop(name));
  const cases = [
    ...readRows({ rows: accountRows, collections: accountCollections, findPlace: accountDataPath, isShort }, documents),
    ...readRows({ rows: sideRows, collections: sideCollections, findPlace: accountPath, isShort }, documents),
    ...readRows({ rows: publicRows, collections: publicCollections, isShort }, documents),
  ];
  return { cases, documents };
}

/**
 * Returns the documents of a shop, with the visitor's device. With `isRenewed`, its access is stored as functions store
 * it after its profile has changed.
 */
export function openShop(name: VisitorName, isRenewed = false): Documents {
  const { profile, storeId = "s1", end }: Visitor = visitors[name];
  const ownerUid = ownerOf(name);
  const place = accountDataPath(ownerUid);
  const left = end === "profile deleted" ? undefined : profile;
  const access = { profileId: name, storeId, requestId: "", folders: [] };
  const device = profile && end !== "put out" && (isRenewed ? renewAccess(access, left) : access);
  return {
    [`${place}stores/s1`]: { name: "s1" },
    [`${place}stores/s2`]: { name: "s2" },
    [`${place}stores/blocked`]: { name: "blocked", catalogStatus: "blocked" },
    [`${accountPath(ownerUid)}deletedStores/gone`]: { deletedAt: "2026-03-05T09:00:00.000Z" },
    [`public_catalogs/catalog-of-${ownerUid}`]: { ownerUid, storeId: "s1" },
    ...(left && { [`${place}profiles/${name}`]: left }),
    ...(device && { [`${devicesPath(ownerUid)}/${uidOf(name)}`]: { ...device } }),
  };
}

export const listVisitors = (who: string): VisitorName[] =>
  who.split(" ").flatMap((name) => groups[name] ?? [name as VisitorName]);

/**
 * Returns the first visitor whom a row names, and the one before, who may do nearly as much. For a row that names
 * nobody, it is the owner.
 */
export function findBorder(who: string): VisitorName[] {
  const expected = listVisitors(who);
  const first = visitorNames.findIndex((name) => expected.includes(name));
  return first < 0 ? visitorNames.slice(-1) : visitorNames.slice(Math.max(0, first - 1), first + 1);
}

interface Table {
  rows: Row[];
  collections: string[];
  /** Returns the path of an account's collections. Left out for collections outside of any account. */
  findPlace?: (ownerUid: string) => string;
  isShort: boolean;
}

function* readRows({ rows, collections, findPlace, isShort }: Table, documents: Documents): Iterable<RecordCase> {
  for (const [index, [action, named, who, details]] of rows.entries()) {
    const others = rows.filter(([other, , , more]) => other === action && !more).flatMap(([, list]) => list.split(" "));
    const meant = named === "*" ? collections.filter((name) => !others.includes(name)) : named.split(" ");
    const expected = listVisitors(who);
    const example = index % meant.length;
    for (const collection of isShort && action !== "add" ? meant.slice(example, example + 1) : meant) {
      for (const visitor of isShort && index > 0 ? findBorder(who) : visitorNames) {
        const place = findPlace?.(ownerOf(visitor)) ?? "";
        const isShop = collection === "stores" && SHOP_ACTIONS.includes(action);
        const named = details?.id?.replace("{owner}", ownerOf(visitor)).replace("{visitor}", uidOf(visitor));
        const id = named ?? `${index}-${visitor}`;
        const path = `${place}${collection}/${isShop ? "s1" : id}`;
        const own = { storeId: "s1", profileId: visitor, userId: uidOf(visitor) };
        const { before, request } = actions[action]({
          path,
          place,
          collection,
          own: findPlace ? own : { ...own, ownerUid: ownerOf(visitor) },
          before: details?.before,
          // All rows about the shop change the same record, so each of them writes values of its own.
          fields: isShop ? fillValues(details?.fields, `${index}`) : details?.fields,
          note: `${index}`,
        });
        if (before && !isShop) documents[path] = before;
        const what = [action, collection, details && JSON.stringify(details)].join(" ").trim();
        yield { what, visitor, request, isExpected: expected.includes(visitor) };
      }
    }
  }
}

/** The actions that can be tried with the record of the shop itself, which has the shop's id. */
const SHOP_ACTIONS: Action[] = [
  ...(["read", "read storeless", "change", "change own", "change nothing", "change storeless", "give away"] as const),
];

/** Replaces values that say nothing. Otherwise nothing would change after the first row that writes the field. */
const fillValues = (fields: PlainRecord | undefined, value: string) =>
  fields && Object.fromEntries(Object.entries(fields).map(([name, known]) => [name, isSaid(known) ? known : value]));

const isSaid = (value: unknown) => typeof value === "string" || (isRecord(value) && Object.keys(value).length > 0);

interface Subject {
  path: string;
  place: string;
  collection: string;
  /** The fields by which a record is known as the visitor's own. */
  own: PlainRecord;
  before: PlainRecord | undefined;
  fields: PlainRecord | undefined;
  /** A text that no other change writes. */
  note: string;
}

interface Attempt {
  /** The record that exists before the request. */
  before?: PlainRecord;
  request: FirestoreRequest;
}

const STORELESS = { note: "old" };
const ofColleague = ({ own, before }: Subject) => ({ ...own, profileId: "ana", userId: "ana", ...before });
const ofVisitor = ({ own, before }: Subject) => ({ ...own, ...before });
const edit = ({ path, fields, note }: Subject) => change(path, fields ?? { note });

const actions: Record<Action, (subject: Subject) => Attempt> = {
  read: (subject) => ({ before: ofColleague(subject), request: read(subject.path) }),
  "read missing": ({ path }) => ({ request: read(path) }),
  "read storeless": ({ path }) => ({ before: STORELESS, request: read(path) }),
  list: ({ place, collection, own: { ownerUid, storeId } }) => ({
    request: search(place, collection, ownerUid ? { ownerUid, storeId } : { storeId }),
  }),
  "list all": ({ place, collection }) => ({ request: search(place, collection, {}) }),
  "list by author": ({ place, collection }) => ({ request: search(place, collection, { profileId: "ana" }) }),
  add: ({ path, own, fields }) => ({ request: write([path, { ...own, ...fields }]) }),
  "add elsewhere": ({ path, own }) => ({ request: write([path, { ...own, storeId: "s2" }]) }),
  "add storeless": ({ path }) => ({ request: write([path, STORELESS]) }),
  "add to deleted store": ({ path, own }) => ({ request: write([path, { ...own, storeId: "gone" }]) }),
  change: (subject) => ({ before: ofColleague(subject), request: edit(subject) }),
  "change own": (subject) => ({ before: ofVisitor(subject), request: edit(subject) }),
  "change elsewhere": (subject) => ({ before: ofColleague(subject), request: edit(subject) }),
  "change nothing": (subject) => ({
    before: ofColleague(subject),
    request: change(subject.path, { updatedAt: "now", localFirst: { clientMutationId: "till" } }),
  }),
  "change storeless": ({ path, note }) => ({ before: STORELESS, request: change(path, { note }) }),
  "give away": ({ path, own }) => ({ before: own, request: change(path, { storeId: "s2" }) }),
  remove: (subject) => ({ before: ofColleague(subject), request: remove(subject.path) }),
  "remove own": (subject) => ({ before: ofVisitor(subject), request: remove(subject.path) }),
  "remove missing": ({ path }) => ({ request: remove(path) }),
};

/** Lists the cases whose answer contradicts the table, in the words of the table. */
export async function findFaults<Case extends AccessCase>(
  cases: readonly Case[],
  isAllowed: (accessCase: Case) => boolean | Promise<boolean>,
): Promise<string[]> {
  const faults: string[] = [];
  const waiting = cases.values();
  const askInTurn = async () => {
    for (const accessCase of waiting) {
      const isLetIn = await isAllowed(accessCase);
      if (isLetIn === accessCase.isExpected) continue;
      faults.push(`${accessCase.visitor} ${isLetIn ? "may" : "may not"} ${accessCase.what}`);
    }
  };
  await Promise.all(Array.from({ length: ASKED_AT_ONCE }, askInTurn));
  return faults.sort();
}

const ASKED_AT_ONCE = 16;
