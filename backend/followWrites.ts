import { changeAsInCloud, isChecked } from "./asInCloud";
import type { Database } from "./database";
import type { RowChange, RunChange } from "./draft";
import { RoundCounter } from "./endlessWrites";
import { ServiceError } from "./errors";
import { accountTable } from "./plainDocuments";

/**
 * Does what has to follow a write, whoever made it: devices write most records without a function. On a Firebase
 * project each followed table has a trigger, which runs later than the write, perhaps after the next one, and may run
 * twice. So a follower reads the rows as they are by then, and names whatever it keeps after the change.
 */
export interface Follower {
  /** The name of the table, or what `accountTables` returns for a collection that each account has. */
  table: string;
  /**
   * Returns undefined when the change itself shows that there is nothing to do. That is so for most changes, and
   * reading anything else costs money on a Firebase project. There, whatever the followers of a table ask of the data
   * at the same time is read and written together.
   */
  follow(change: RunChange, followed: FollowedChange): Promise<unknown> | undefined;
  /** What didn't happen when the follower fails, for the log. */
  problem: string;
  /**
   * True when the table's rows are pending work. The local backend follows them again when it starts, since it may have
   * stopped before they were done. A Firebase project repeats its triggers by itself.
   */
  isWork?: boolean;
}

export interface FollowedChange extends RowChange {
  /** The account that the table belongs to. Empty for a table that accounts share. */
  ownerUid: string;
  /** The user who wrote the record without a function, if known. Only the triggers of a Firebase project tell it. */
  writerUid?: string;
}

const OWNER = "{ownerUid}";

/** Returns the name that stands for a collection in every account. */
export const accountTables = (collection: string): string => accountTable(OWNER, collection);

export function followWrites(database: Database, followers: readonly Follower[], signal?: AbortSignal): void {
  const run = changeAsInCloud(database);
  const counter = isChecked ? new RoundCounter() : undefined;
  // Errors are only logged: whoever made the write has got their answer already, whether or not a follower fails.
  const begin = async ({ follow, problem }: Follower, followed: FollowedChange, round = 0) => {
    try {
      await follow(counter?.countOn(run, round) ?? run, followed);
    } catch (error) {
      if (!signal?.aborted) console.warn(`${problem}:`, error instanceof ServiceError ? error.message : error);
    }
  };
  database.subscribe((changes) => {
    const tables = new Map<string, TableFollower[]>();
    for (const change of changes) {
      const round = counter ? counter.take(change) : 0;
      if (round === undefined) continue;
      const concerned = tables.get(change.table) ?? listTableFollowers(followers, change.table);
      tables.set(change.table, concerned);
      for (const { follower, ownerUid } of concerned) void begin(follower, { ...change, ownerUid }, round);
    }
  });
  for (const follower of followers.filter(({ isWork }) => isWork)) {
    const { table } = follower;
    for (const [key, after] of database.rows(table)) {
      void begin(follower, { table, key, before: undefined, after, ownerUid: "" });
    }
  }
}

interface TableFollower {
  follower: Follower;
  ownerUid: string;
}

function listTableFollowers(followers: readonly Follower[], table: string): TableFollower[] {
  return followers.flatMap((follower) => {
    const ownerUid = readOwner(follower.table, table);
    return ownerUid === undefined ? [] : [{ follower, ownerUid }];
  });
}

function readOwner(followed: string, table: string): string | undefined {
  const [before = "", after] = followed.split(OWNER);
  if (after === undefined) return table === followed ? "" : undefined;
  const ownerUid = table.slice(before.length, table.length - after.length);
  const isFollowed = ownerUid && !ownerUid.includes("/") && table === before + ownerUid + after;
  return isFollowed ? ownerUid : undefined;
}
