import { changeAsInCloud, isChecked } from "./asInCloud";
import type { Database } from "./database";
import type { RowChange, RunChange } from "./draft";
import { RoundCounter } from "./endlessWrites";
import { accountTable } from "./plainDocuments";

/**
 * What hangs on a write, whoever makes it: devices write most records without a function. On a Firebase project each followed table has a
 * trigger, which comes later than the write, perhaps after the next one, and can come twice. So a follower reads the rows as they are by
 * then, and what it keeps has its names from the change.
 */
export interface Follower {
  /** By its name, or as `accountTables` names one that each account has. */
  table: string;
  /**
   * Gives nothing where the change itself shows that nothing hangs on it: most do, and to read anything else takes money on a project.
   * What all followers of a table ask of the data at once is read and written together there.
   */
  follow(change: RunChange, followed: FollowedChange): Promise<unknown> | undefined;
  /** What didn't happen when it goes wrong. */
  problem: string;
  /** The table's rows are work that waits: what a server left when it stopped is followed anew. A trigger comes again by itself. */
  isWork?: boolean;
}

export interface FollowedChange extends RowChange {
  /** Whose table it is; empty for one that accounts share. */
  ownerUid: string;
  /** Who wrote without a function, as far as it is known. Only a project's triggers say so. */
  writerUid?: string;
}

const OWNER = "{ownerUid}";

/** The collection of that name in every account. */
export const accountTables = (collection: string): string => accountTable(OWNER, collection);

export function followWrites(database: Database, followers: readonly Follower[], signal?: AbortSignal): void {
  const run = changeAsInCloud(database);
  const counter = isChecked ? new RoundCounter() : undefined;
  // Whoever wrote has their answer, whether or not others follow.
  const begin = async ({ follow, problem }: Follower, followed: FollowedChange, round = 0) => {
    try {
      await follow(counter?.countOn(run, round) ?? run, followed);
    } catch (error) {
      if (!signal?.aborted) console.warn(`${problem}:`, error);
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
