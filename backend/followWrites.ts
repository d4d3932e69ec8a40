import { changeAsInCloud } from "./asInCloud";
import type { Database } from "./database";
import type { RowChange, RunChange } from "./draft";
import { collectionTable } from "./firestore/documents";
import { accountDataPath } from "./plainDocuments";

/**
 * What hangs on a write, whoever makes it: devices write most records without a function. On a Firebase project each followed table has a
 * trigger, which comes later than the write, perhaps after the next one, and can come twice. So a follower reads the rows as they are by
 * then, and what it keeps has its names from the change.
 */
export interface Follower {
  /** By its name, or as `accountTables` names one that each account has. */
  table: string;
  follow(change: RunChange, followed: FollowedChange): Promise<unknown>;
  /** What didn't happen when it goes wrong. */
  problem: string;
}

export interface FollowedChange extends RowChange {
  /** Whose table it is; empty for one that accounts share. */
  ownerUid: string;
}

const OWNER = "{ownerUid}";

/** The collection of that name in every account. */
export const accountTables = (collection: string): string => collectionTable(accountDataPath(OWNER) + collection);

export function followWrites(database: Database, followers: readonly Follower[]): void {
  const run = changeAsInCloud(database);
  database.subscribe((changes) => {
    for (const change of changes) {
      for (const { table, follow, problem } of followers) {
        const ownerUid = readOwner(table, change.table);
        // Whoever wrote has their answer, whether or not others follow.
        if (ownerUid !== undefined)
          follow(run, { ...change, ownerUid }).catch((error) => console.warn(`${problem}:`, error));
      }
    }
  });
}

function readOwner(followed: string, table: string): string | undefined {
  const [before = "", after] = followed.split(OWNER);
  if (after === undefined) return table === followed ? "" : undefined;
  const ownerUid = table.slice(before.length, table.length - after.length);
  const isFollowed = ownerUid && !ownerUid.includes("/") && table === before + ownerUid + after;
  return isFollowed ? ownerUid : undefined;
}
