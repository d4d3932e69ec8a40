import { type AuthType, onDocumentWrittenWithAuthContext } from "firebase-functions/firestore";
import { createPushDelivery } from "../backend/deliverPushes";
import type { RunChange } from "../backend/draft";
import { ServiceError } from "../backend/errors";
import { followers as listed, listServiceFollowers } from "../backend/followers";
import type { FollowedChange, Follower } from "../backend/followWrites";
import { connectedServices } from "./connectedServices";
import { collectionPath, keyOf, readRow } from "./database/places";
import { functionOptions, isEmulated, openProject } from "./project";
import { sendPushes } from "./sendPushes";

/** Opens the project only when it is asked, since its key can't be read before the first call. */
const secrets = { open: (sealed: string) => openProject().secrets.open(sealed) };

const followers = [
  ...listed,
  createPushDelivery(sendPushes),
  ...listServiceFollowers({ services: connectedServices, secrets }),
];

/**
 * There are few instances, with many events each. So the events of one account are followed together, and don't wait
 * for each other's rows.
 */
const ROOM = { concurrency: 80, maxInstances: 3, timeoutSeconds: 120 } as const;

/** One trigger for each followed table, with everything that follows it. */
export const triggers = Object.fromEntries(
  [...new Set(followers.map(({ table }) => table))].map((table) => [
    nameTrigger(table),
    followTable(
      table,
      followers.filter((follower) => follower.table === table),
    ),
  ]),
);

/** Returns a name such as "followCatalogCheckoutSessions". */
function nameTrigger(table: string): string {
  const [words = ""] = table.split("/").slice(-1);
  return `follow_${words}`.replace(/[\W_]+(.)/g, (_, letter) => letter.toUpperCase());
}

export function followTable(table: string, group: readonly Follower[]) {
  const document = `${collectionPath(table)}/{id}`;
  const options = { ...functionOptions, ...ROOM, document, retry: true } as const;
  return onDocumentWrittenWithAuthContext(options, async ({ data, params, time, authType, authId }) => {
    const { id = "", ownerUid = "" } = params as Record<string, string>;
    const [before, after] = [data?.before, data?.after].map((snapshot) => snapshot && readRow(table, snapshot));
    const place = { table: table.replace("{ownerUid}", ownerUid), key: keyOf(table, id), ownerUid };
    const writerUid = isEmulated ? undefined : findWriter(authType, authId);
    await followWrite(group, { ...place, before, after, writerUid }, time);
  });
}

/**
 * Returns the id of whoever has written. Undefined for our own functions, and when Google deletes expired rows. Empty
 * for a person without a name, so that nobody can edit stock unnoticed.
 */
function findWriter(authType: AuthType, authId = ""): string | undefined {
  const isPerson = authType !== "service_account" && authType !== "system" && !authId.endsWith("gserviceaccount.com");
  return isPerson ? authId : undefined;
}

/** How long an event is tried again. Google would send it again for a whole day, as long as a follower fails. */
const LONGEST_RETRY_MS = 6 * 60 * 60_000;

/** Lets all followers work, even if one of them fails. If an error may pass later, all of them try again. */
async function followWrite(group: readonly Follower[], followed: FollowedChange, writtenAt: string): Promise<void> {
  // What all of them ask for first becomes one transaction.
  const change: RunChange = (decide) => openProject().database.change(decide, followed.ownerUid || followed.key);
  const outcomes = await Promise.allSettled(group.map(async ({ follow }) => follow(change, followed)));
  const isTooOld = Date.parse(writtenAt) < Date.now() - LONGEST_RETRY_MS;
  const passing = outcomes.flatMap((outcome, index) => {
    if (outcome.status === "fulfilled") return [];
    const { reason } = outcome;
    const what = `${group[index]?.problem}, at ${followed.table} ${followed.key}:`;
    console.error(what, reason instanceof ServiceError ? reason.message : reason);
    return mayPass(reason) && !isTooOld ? [reason] : [];
  });
  if (passing.length > 0) throw passing[0];
}

/**
 * Returns true for errors that may pass: Firestore or another service didn't answer. A follower that fails because of a
 * record would do so each time.
 */
function mayPass(error: unknown): boolean {
  if (error instanceof ServiceError) return error.status === "UNAVAILABLE";
  const { code } = error as { code?: unknown };
  return code !== undefined && code !== INVALID_ARGUMENT;
}

const INVALID_ARGUMENT = 3;
