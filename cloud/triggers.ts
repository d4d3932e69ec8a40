import { onDocumentWrittenWithAuthContext } from "firebase-functions/firestore";
import { createPushDelivery } from "../backend/deliverPushes";
import type { RunChange } from "../backend/draft";
import { ServiceError } from "../backend/errors";
import { followers as everywhere } from "../backend/followers";
import type { FollowedChange, Follower } from "../backend/followWrites";
import { collectionPath, keyOf, readRow } from "./database/places";
import { functionOptions, isEmulated, openProject } from "./project";
import { sendPushes } from "./sendPushes";

const followers = [...everywhere, createPushDelivery(sendPushes)];

/** One for each followed table, with all that follow it. */
export const triggers = Object.fromEntries(
  [...new Set(followers.map(({ table }) => table))].map((table) => [
    nameTrigger(table),
    followTable(
      table,
      followers.filter((follower) => follower.table === table),
    ),
  ]),
);

/** Such as "follow_profiles". */
function nameTrigger(table: string): string {
  return `follow_${(table.split("/").at(-1) ?? "").replace(/\W/g, "_")}`;
}

const BY_FUNCTIONS = ["service_account", "system"];

function followTable(table: string, group: readonly Follower[]) {
  const document = `${collectionPath(table)}/{id}`;
  const options = { ...functionOptions, document, retry: true, memory: "512MiB" } as const;
  return onDocumentWrittenWithAuthContext(options, async ({ data, params, time, authType, authId }) => {
    const { id = "", ownerUid = "" } = params as Record<string, string>;
    const [before, after] = [data?.before, data?.after].map((snapshot) => snapshot && readRow(table, snapshot));
    const key = keyOf(table, id);
    const writerUid = isEmulated || BY_FUNCTIONS.includes(authType) ? undefined : authId;
    const followed = { table: table.replace("{ownerUid}", ownerUid), key, before, after, ownerUid, writerUid };
    await followWrite(group, followed, time);
  });
}

/** Google sends an event again for a day while somebody fails. */
const LONGEST_RETRY_MS = 6 * 60 * 60_000;

/** Those who fail keep nobody else from following. What may pass later is tried again, by all of them. */
async function followWrite(group: readonly Follower[], followed: FollowedChange, writtenAt: string): Promise<void> {
  // Whatever all of them ask for first is one transaction.
  const change: RunChange = (decide) => openProject().database.change(decide, followed.ownerUid || followed.key);
  const outcomes = await Promise.allSettled(group.map(async ({ follow }) => follow(change, followed)));
  const isOld = Date.parse(writtenAt) < Date.now() - LONGEST_RETRY_MS;
  const waiting = outcomes.flatMap((outcome, index) => {
    if (outcome.status === "fulfilled") return [];
    console.error(`${group[index]?.problem}, at ${followed.table} ${followed.key}:`, outcome.reason);
    return mayPass(outcome.reason) && !isOld ? [outcome.reason] : [];
  });
  if (waiting.length > 0) throw waiting[0];
}

/** Firestore or another service didn't answer. Whoever stumbles over a record would do so each time. */
function mayPass(error: unknown): boolean {
  if (error instanceof ServiceError) return error.status === "UNAVAILABLE";
  const { code } = error as { code?: unknown };
  return code !== undefined && code !== INVALID_ARGUMENT;
}

const INVALID_ARGUMENT = 3;
