import type { Fields } from "../rules/cloudValues";
import { withTimeout } from "../runtime/timeLimits";
import { databaseAddress, firebaseWebConfig } from "../settings/backendSettings";
import { type Fields as DocumentFields, decodeFields } from "./documentValues";

/**
 * Documents that everybody may read, for buyers' pages: asked for in plain requests, since the cloud's SDK is larger than
 * all else that such a page loads.
 */
export interface PublicDocument {
  id: string;
  fields: Fields;
}

interface StoredDocument {
  name: string;
  fields?: DocumentFields;
}

/** A late answer still counts, since it can close a catalog. Whoever has something to show doesn't wait for it. */
const ANSWER_LIMIT_MS = 15_000;

const { projectId = "", apiKey = "" } = firebaseWebConfig;
const ROOT = `projects/${projectId}/databases/(default)/documents`;

/** Undefined when there is none. Rejects when the cloud can't be asked. */
export async function readPublicDocument(collection: string, id: string): Promise<Fields | undefined> {
  const [answer] = await ask<{ found?: StoredDocument }>("batchGet", { documents: [`${ROOT}/${collection}/${id}`] });
  return answer?.found && decodeFields(answer.found.fields);
}

interface NameRange {
  /** The first name that is too early. */
  after: string;
  until: string;
  limit: number;
}

/** In the order of their names. */
export async function listPublicDocuments(
  collection: string,
  { after, until, limit }: NameRange,
): Promise<PublicDocument[]> {
  const nameCursor = (id: string) => ({ values: [{ referenceValue: `${ROOT}/${collection}/${id}` }], before: false });
  const structuredQuery = {
    from: [{ collectionId: collection }],
    orderBy: [{ field: { fieldPath: "__name__" }, direction: "ASCENDING" }],
    ...{ startAt: nameCursor(after), endAt: nameCursor(until), limit },
  };
  const answers = await ask<{ document?: StoredDocument }>("runQuery", { structuredQuery });
  return answers.flatMap(({ document }) => {
    const id = document?.name.split("/").at(-1);
    return document && id ? [{ id, fields: decodeFields(document.fields) }] : [];
  });
}

async function ask<Answer>(call: string, request: object): Promise<Answer[]> {
  const answer = await withTimeout(send(call, request), ANSWER_LIMIT_MS, "public-document-timeout");
  if (!answer.ok) throw new Error(`public-document-${answer.status}`);
  return answer.json();
}

async function send(call: string, request: object): Promise<Response> {
  const post = (headers?: HeadersInit) =>
    fetch(`${databaseAddress}/v1/${ROOT}:${call}?key=${encodeURIComponent(apiKey)}`, {
      method: "POST",
      // Plain text, as it is sent without asking the server first whether it may be.
      body: JSON.stringify(request),
      headers,
    });
  const answer = await post();
  if (answer.status !== 401 && answer.status !== 403) return answer;
  // Everybody may read these: only a project that wants a proof of where requests come from refuses one.
  const { getAppCheckProof } = await import("./appCheckProof");
  const proof = await getAppCheckProof();
  return proof ? post({ "X-Firebase-AppCheck": proof }) : answer;
}
