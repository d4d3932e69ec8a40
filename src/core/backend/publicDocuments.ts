import type { Fields } from "../rules/cloudValues";
import { withTimeout } from "../runtime/timeLimits";
import { databaseAddress, firebaseWebConfig } from "../settings/backendSettings";
import { type Fields as DocumentFields, decodeFields } from "./documentValues";
import { sendPublicRequest } from "./publicRequests";

/** Documents that everybody may read, for buyers' pages. */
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

const send = (call: string, request: object) =>
  // As plain text it is sent without asking the server first whether it may be.
  sendPublicRequest(`${databaseAddress}/v1/${ROOT}:${call}?key=${encodeURIComponent(apiKey)}`, request);
