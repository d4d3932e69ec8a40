import {
  type DocumentData,
  type DocumentSnapshot,
  documentId,
  getDocFromServer,
  getDocsFromServer,
  query,
  where,
} from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import { dropPendingMarks } from "../recordStamps";
import type { SyncSession } from "./syncSession";

/** The most that the cloud looks up in one question. */
const IDS_IN_ONE_READ = 30;
const READ_LIMIT_MS = 20_000;

/**
 * What a pass has read of the cloud. Its sales ask for the same few products again and again, and a question takes as long
 * as sending the sale: so they are read together, once, and what the pass itself changes is noted here. Another device can
 * change them meanwhile. So nothing is refused because of a copy before it was read afresh.
 */
export class CloudCopies {
  private readonly copies: Map<string, Promise<DocumentData | undefined>>;

  /** Of an earlier pass it takes over the products. */
  constructor(
    private readonly ownerUid: string,
    earlier?: CloudCopies,
  ) {
    const copies = earlier?.ownerUid === ownerUid ? [...earlier.copies] : [];
    this.copies = new Map(copies.filter(([key]) => key.startsWith("inventory/")));
  }

  /** Begins to read what isn't known yet. */
  expect(collection: string, ids: readonly string[]): void {
    const unknown = [...new Set(ids)].filter((id) => isValidDocumentId(id) && !this.copies.has(`${collection}/${id}`));
    while (unknown.length > 0) {
      const together = unknown.splice(0, IDS_IN_ONE_READ);
      const reading = this.read(collection, together);
      for (const id of together) {
        const copy = reading.then((found) => found.get(id));
        this.copies.set(`${collection}/${id}`, copy);
        // Whoever awaits this copy hears of the failure, and the next request reads again.
        copy.catch(() => this.copies.delete(`${collection}/${id}`));
      }
    }
  }

  /** Undefined for what the cloud doesn't have. */
  async get(collection: string, id: string): Promise<DocumentData | undefined> {
    this.expect(collection, [id]);
    return this.copies.get(`${collection}/${id}`);
  }

  keep(collection: string, records: readonly { id: string }[]): void {
    for (const record of records) this.copies.set(`${collection}/${record.id}`, Promise.resolve(record));
  }

  forget(collection: string): void {
    for (const key of this.copies.keys()) if (key.startsWith(`${collection}/`)) this.copies.delete(key);
  }

  private async read(collection: string, ids: string[]): Promise<Map<string, DocumentData | undefined>> {
    const [id = "", ...others] = ids;
    // One record is read by its id: a device that was admitted to one store may not search the whole collection.
    if (others.length === 0) {
      const document = await withTimeout(getDocFromServer(ownerDoc(this.ownerUid, collection, id)), READ_LIMIT_MS);
      return new Map([[id, readCopy(document)]]);
    }
    const wanted = query(ownerCollection(this.ownerUid, collection), where(documentId(), "in", ids));
    const { docs } = await withTimeout(getDocsFromServer(wanted), READ_LIMIT_MS);
    return new Map(docs.map((document) => [document.id, readCopy(document)]));
  }
}

function readCopy(document: DocumentSnapshot): DocumentData | undefined {
  const copy = document.data();
  return copy && dropPendingMarks(copy);
}

const copiesOfPasses = new WeakMap<SyncSession, CloudCopies>();

/** A long queue takes many passes, one right after the other: they sell the same products. */
let latest: { copies: CloudCopies; usedAt: number } | undefined;
const PRODUCTS_KEPT_MS = 10_000;

export function getCloudCopies(session: SyncSession): CloudCopies {
  const known = copiesOfPasses.get(session);
  if (known) return known;
  const isRecent = latest && Date.now() - latest.usedAt < PRODUCTS_KEPT_MS;
  const copies = new CloudCopies(session.ownerUid, isRecent ? latest?.copies : undefined);
  latest = { copies, usedAt: Date.now() };
  copiesOfPasses.set(session, copies);
  return copies;
}
