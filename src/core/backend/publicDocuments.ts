import type { Fields } from "../rules/cloudValues";
import { withTimeout } from "../runtime/timeLimits";
import { type Fields as DocumentFields, decodeFields } from "./documentValues";
import { getDatabaseCallUrl, getPublicDocumentName, takePublicDocument } from "./publicDatabase";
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

/** Undefined when there is no such document. Rejects when the cloud can't be asked. */
export async function readPublicDocument(collection: string, id: string): Promise<Fields | undefined> {
  const name = getPublicDocumentName(collection, id);
  const request = async () => (await takePublicDocument(name)) ?? send("batchGet", { documents: [name] });
  const [answer] = await readAnswers<{ found?: StoredDocument }>(request());
  return answer?.found && decodeFields(answer.found.fields);
}

interface NameRange {
  /** The last name that is too early. */
  after: string;
  until: string;
  limit: number;
}

/** Documents in the order of their names. */
export async function listPublicDocuments(
  collection: string,
  { after, until, limit }: NameRange,
): Promise<PublicDocument[]> {
  const nameCursor = (id: string) => ({
    values: [{ referenceValue: getPublicDocumentName(collection, id) }],
    before: false,
  });
  const structuredQuery = {
    from: [{ collectionId: collection }],
    orderBy: [{ field: { fieldPath: "__name__" }, direction: "ASCENDING" }],
    startAt: nameCursor(after),
    endAt: nameCursor(until),
    limit,
  };
  const answers = await readAnswers<{ document?: StoredDocument }>(send("runQuery", { structuredQuery }));
  return answers.flatMap(({ document }) => {
    const id = document?.name.split("/").at(-1);
    return document && id ? [{ id, fields: decodeFields(document.fields) }] : [];
  });
}

async function readAnswers<Answer>(request: Promise<Response>): Promise<Answer[]> {
  const answer = await withTimeout(request, ANSWER_LIMIT_MS, "public-document-timeout");
  if (!answer.ok) throw new Error(`public-document-${answer.status}`);
  return answer.json();
}

const send = (call: "batchGet" | "runQuery", request: object) =>
  // Plain text needs no preflight request to ask the server's permission.
  sendPublicRequest(getDatabaseCallUrl(call), request);
