import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../../src/core/backend/documentValues";
import { toText } from "../../src/core/rules/text";
import type { StoredDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { inMoneyOf } from "../storeMoney";
import { anyOf, either, type Right } from "./profileRights";

/** A change of a record, as the rule for its collection reads it. */
export interface RecordChange extends RecordPlace {
  /** Undefined for a new record. */
  before: PlainRecord | undefined;
  /** Undefined for a deleted record. */
  after: PlainRecord | undefined;
  changed: string[];
}

/** Where a record is, and what is around it. */
export interface RecordPlace {
  id: string;
  /** True when the device writes the record itself, not through a function. */
  isDirect: boolean;
  /** Reads other records of the account, as they are with this change or were before it. */
  read(collection: string, id: string): StoredDocument | undefined;
}

/** Lists the rights that a change needs, all of them together. */
export type RightsOfChange = (change: RecordChange) => Right[];

export function listChangedFields(before: PlainRecord = {}, after: PlainRecord = {}): string[] {
  const names = [...new Set([...Object.keys(before), ...Object.keys(after)])];
  return names.filter((name) => !isDeepStrictEqual(before[name], after[name]));
}

/** Returns true when a field has changed, apart from those that change with every sending. */
export const isChanged = (before: PlainRecord | undefined, after: PlainRecord | undefined): boolean =>
  listChangedFields(before, after).some((name) => !STAMPS.includes(name));

/** Fields that change every time a record is sent. */
export const STAMPS = ["updatedAt", "localFirst"];

/**
 * Lets everybody add records, and change or delete their own. Those of others need `right`. Deleting them is also
 * allowed to `remover`, since somebody's work can be deleted together with their profile.
 */
export const ownWorkOr =
  (right: Right, remover = anyOf("profiles_manage")): RightsOfChange =>
  ({ before, after }) => {
    if (!before) return [];
    return [after ? either(isAuthorOf(before), right) : either(isAuthorOf(before), right, remover)];
  };

export const isAuthorOf =
  (record: PlainRecord): Right =>
  ({ id }) =>
    AUTHOR_FIELDS.some((field) => record[field] === id);

/** The fields that name who has added a record. */
export const AUTHOR_FIELDS = ["profileId", "sellerId", "createdByProfileId"];

/** Asks about amounts in the store's currency: 40 cents that are owed count if the currency has cents. */
export function inMoneyOfStore({ storeId }: PlainRecord, read: RecordPlace["read"], ask: () => boolean): boolean {
  const store = read("stores", toText(storeId));
  return inMoneyOf(store && decodeFields(store.fields), ask);
}
