/*
 * Answers the HTTP requests for files. The method and the form of the address choose an operation,
 * which gets the bucket, the name and the caller, and passes the caller on to the functions that
 * decide about access. Whatever is written goes through database.change, while reads use the
 * database directly. An upload comes whole in a multipart body or in chunks, and both ways end in
 * keep, so both are answered with the same kind of resource.
 */
import { type Caller, readCaller } from "../auth/tokens";
import type { Database } from "../database";
import { ServiceError } from "../errors";
import type { Exchange, Service } from "../exchange";
import { answerBytes } from "./fileBytes";
import { listFiles } from "./fileList";
import { parseMultipart } from "./multipart";
import { ResumableUploads } from "./resumableUploads";
import {
  bytesKey,
  checkUpload,
  deleteFile,
  describeFile,
  type FilePlace,
  fileResource,
  findReadableFile,
  keepFile,
  type Upload,
} from "./storedFiles";

interface FileRequest {
  exchange: Exchange;
  caller: Caller | undefined;
  place: FilePlace;
}

/** `/v0/b/<bucket>/o` lists files and takes new ones. `/v0/b/<bucket>/o/<escaped name>` is a single file. */
const ADDRESS = /^\/v0\/b\/([\w.-]+)\/o(?:\/([^/]+))?$/;
const MAX_NAME_LENGTH = 1024;

/** Plays Cloud Storage. An upload is answered once it is on disk. */
export function createFileService(database: Database): Service {
  const resumableUploads = new ResumableUploads(keep);

  // The key is the method and whether the address names a file. A pair that is not here, such as
  // POST to a single file, is answered with NOT_FOUND.
  const operations = new Map<string, (request: FileRequest) => Promise<void>>([
    ["GET bucket", list],
    ["POST bucket", upload],
    ["GET file", read],
    ["PATCH file", describe],
    ["DELETE file", remove],
  ]);

  return {
    async handle(exchange) {
      const [, bucket = "", escapedName] = ADDRESS.exec(exchange.path) ?? [];
      const operation = operations.get(`${exchange.method} ${escapedName ? "file" : "bucket"}`);
      if (!bucket || !operation) {
        throw new ServiceError("NOT_FOUND", `Files don't answer ${exchange.method} at ${exchange.path}.`);
      }
      // Unescaping has to wait until the address is matched, because a slash within a name comes
      // as %2F: "a%2Fb.webp" is one segment and becomes "a/b.webp".
      const name = escapedName ? unescapeName(escapedName) : (exchange.url.searchParams.get("name") ?? "");
      const caller = readCaller(database, exchange.header("Authorization"));
      await operation({ exchange, caller, place: { bucket, name } });
    },
  };

  async function keep(newFile: Upload, bytes: Buffer): Promise<object> {
    const file = await database.change((draft) => keepFile(draft, newFile, bytes));
    return fileResource(newFile.place, file);
  }

  async function list({ exchange, caller, place }: FileRequest): Promise<void> {
    exchange.answerJson(listFiles({ caller, reader: database }, place.bucket, exchange.url.searchParams));
  }

  async function upload({ exchange, caller, place }: FileRequest): Promise<void> {
    // Requests that continue an upload pass this too, because the address given out at the start
    // keeps the name parameter.
    if (!place.name || place.name.length > MAX_NAME_LENGTH || /\p{Cc}/u.test(place.name)) {
      throw new ServiceError("INVALID_ARGUMENT", "The file has no valid name.");
    }
    const uploadId = exchange.url.searchParams.get("upload_id");
    if (uploadId) {
      await resumableUploads.continue(exchange, uploadId);
    } else if (exchange.header("X-Goog-Upload-Protocol") === "resumable") {
      const newFile = { caller, place, description: await exchange.readJson() };
      // Checked before the upload starts, so that a client doesn't send all its chunks only to be
      // refused at the end.
      checkUpload(newFile, database);
      resumableUploads.start(exchange, newFile);
    } else {
      const { description, bytes } = parseMultipart(await exchange.readBody(), exchange.header("Content-Type"));
      exchange.answerJson(await keep({ caller, place, description }, bytes));
    }
  }

  async function read({ exchange, caller, place }: FileRequest): Promise<void> {
    const { searchParams } = exchange.url;
    const file = findReadableFile({ caller, reader: database }, place);
    if (searchParams.get("alt") !== "media") {
      exchange.answerJson(fileResource(place, file));
      return;
    }
    // The file was looked up before this wait, so a deletion in between can leave a description
    // without bytes.
    const bytes = await database.readBytes(bytesKey(place));
    if (!bytes) throw new ServiceError("NOT_FOUND", "The file has just been deleted.");
    answerBytes(exchange, place.name, file, bytes);
  }

  async function describe({ exchange, caller, place }: FileRequest): Promise<void> {
    // The body is read before the change begins, so the change never waits for the client.
    const changes = await exchange.readJson();
    const file = await database.change((draft) => describeFile(draft, caller, place, changes));
    exchange.answerJson(fileResource(place, file));
  }

  async function remove({ exchange, caller, place }: FileRequest): Promise<void> {
    await database.change((draft) => deleteFile(draft, caller, place));
    exchange.response.writeHead(204).end();
  }
}

function unescapeName(escapedName: string): string {
  try {
    // Throws on a broken escape such as "%zz", which is the client's mistake and is answered as
    // one.
    return decodeURIComponent(escapedName);
  } catch {
    throw new ServiceError("INVALID_ARGUMENT", "The file's name is not escaped as it should be.");
  }
}
