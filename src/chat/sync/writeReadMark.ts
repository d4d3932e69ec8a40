/*
 * Saves which messages a person has read in a store's chat, in a document whose id is made from
 * the store and the person. The chat record comes from the session's own records, and the earlier
 * mark comes from the cloud.
 */
import { ownerDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { toFields } from "../../core/rules/cloudValues";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { continueReadMark, getReadMarkId, type ReadMark } from "../hosts/readMarks";
import { chatCollections } from "./chatChange";

const COLLECTION = chatCollections.internal_chat;

interface Reading {
  storeId: string;
  personId: string;
  messageIds: readonly string[];
}

/** Notes in a person's own record what they have read, on whichever of their devices. */
export function writeReadMark(session: SyncSession, { storeId, personId, messageIds }: Reading): Promise<ReadMark> {
  const id = getReadMarkId(storeId, personId);
  const place = ownerDoc(session.ownerUid, COLLECTION, id);
  const chat = toFields(session.listRecords<{ id: string }>(COLLECTION).find((row) => row.id === storeId));
  return runCloudTransaction(place.firestore, async (transaction) => {
    // The earlier mark is read inside the transaction that replaces it, because `set` without
    // merging overwrites the whole document. Whatever must survive has to come back from
    // `continueReadMark`.
    const stored = toFields((await transaction.get(place)).data());
    const mark: ReadMark = {
      id,
      storeId,
      readerId: personId,
      messageIds: continueReadMark(stored, messageIds, chat, personId),
      updatedAt: getCloudTime(),
    };
    transaction.set(place, mark);
    return mark;
  });
}
