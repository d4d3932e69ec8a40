import { onDocumentWritten } from "firebase-functions/firestore";
import type { RunChange } from "../backend/draft";
import { followers } from "../backend/followers";
import type { Follower } from "../backend/followWrites";
import { collectionPath, keyOf, readRow } from "./database/places";
import { functionOptions, openProject } from "./project";

/** One for each followed table, with all that follow it. */
export const triggers = Object.fromEntries(
  [...new Set(followers.map(({ table }) => table))].map((table) => [
    nameTrigger(table),
    follow(
      table,
      followers.filter((follower) => follower.table === table),
    ),
  ]),
);

/** Such as "follow_profiles". */
function nameTrigger(table: string): string {
  return `follow_${(table.split("/").at(-1) ?? "").replace(/\W/g, "_")}`;
}

function follow(table: string, group: readonly Follower[]) {
  const document = `${collectionPath(table)}/{id}`;
  return onDocumentWritten({ ...functionOptions, document, retry: true }, async ({ data, params }) => {
    const { id, ownerUid = "" } = params as Record<string, string>;
    const [before, after] = [data?.before, data?.after].map((snapshot) => snapshot && readRow(table, snapshot));
    const ownTable = table.replace("{ownerUid}", ownerUid);
    const change: RunChange = (decide) => openProject().database.change(decide, ownerUid || undefined);
    const followed = { table: ownTable, key: keyOf(table, id ?? ""), before, after, ownerUid };
    for (const follower of group) await follower.follow(change, followed);
  });
}
