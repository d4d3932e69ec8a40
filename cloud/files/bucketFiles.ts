import type { Bucket, File, FileMetadata } from "@google-cloud/storage";
import type { Storage } from "firebase-admin/storage";
import { TRASH_TABLE } from "../../backend/deletion/accountTrash";
import { type ChangedBytes, MovedBytes, type TableDraft } from "../../backend/draft";
import type { ReadFile } from "../../backend/files/readFile";
import { bytesKey, type FilePlace, fileTable, type StoredFile } from "../../backend/files/storedFiles";
import { isPublicFile } from "../../backend/rights/fileAccess";
import type { Page } from "../../backend/rowPages";
import type { CloudFiles } from "../database/cloudFiles";
import { readObject, TOKENS, writeObject } from "./fileObjects";

/**
 * The parts of a file's key. The files of deleted accounts are in folders of the same bucket that no client reaches.
 */
const FILE_KEY = new RegExp(`^(${TRASH_TABLE}/[^/]+/)?${fileTable("")}([^/]+)/(.*)$`, "s");

/**
 * Files with their descriptions, in Cloud Storage. Once a change's rows are saved, its files are moved and deleted
 * here. If the server stops in between, the files are still where they were. Whoever continues finds them there, since
 * no row says otherwise.
 */
export class BucketFiles implements CloudFiles {
  constructor(private readonly storage: Storage) {}

  has(table: string): boolean {
    return FILE_KEY.test(`${table}/`);
  }

  async get(table: string, name: string): Promise<StoredFile | undefined> {
    const found = name && (await orMissing(this.locate(`${table}/${name}`).getMetadata()));
    return found ? readObject(found[0]) : undefined;
  }

  async findPage(table: string, { limit, after }: Page): Promise<[name: string, file: StoredFile][]> {
    const [, folder = "", bucketName] = FILE_KEY.exec(`${table}/`) ?? [];
    const last = folder + (after?.key ?? "");
    const found: [string, StoredFile][] = [];
    let pageToken: string | undefined;
    do {
      const search = { prefix: folder, startOffset: last, maxResults: limit + 1, pageToken, autoPaginate: false };
      const [files, next] = await this.open(bucketName).getFiles(search);
      for (const { name, metadata } of files) {
        if (name > last) found.push([name.slice(folder.length), readObject(metadata)]);
      }
      // A page can have fewer files than were asked for, even if there are more.
      pageToken = (next as { pageToken?: string } | null)?.pageToken;
    } while (pageToken && found.length < limit);
    return found.slice(0, limit);
  }

  async keep({ changed, changedBytes }: TableDraft): Promise<void> {
    const files = [...changed]
      .filter(([table]) => this.has(table))
      .flatMap(([table, rows]) => [...rows].map(([name, file]) => ({ key: `${table}/${name}`, file })));
    await doEach(files, async ({ key, file }) => file && this.write(key, file as StoredFile, changedBytes.get(key)));
    // Files that had to be moved were copied above, so the old ones can be deleted now.
    await doEach(files, async ({ key, file }) => file ?? orMissing(this.locate(key).delete()));
  }

  /** Returns a function that reads the files of one bucket. */
  readerOf(bucket: string): ReadFile {
    return async (name) => {
      const object = this.locate(bytesKey({ bucket, name }));
      const found = await orMissing(Promise.all([object.getMetadata(), object.download({ decompress: false })]));
      return found && { file: readObject(found[0][0]), bytes: found[1][0] };
    };
  }

  /** Makes sure that no address opens a private file. */
  async closeFile({ metadata, ...place }: FilePlace & Pick<FileMetadata, "metadata">): Promise<void> {
    if (isPublicFile(place.name) || !metadata?.[TOKENS]) return;
    await orMissing(this.locate(bytesKey(place)).setMetadata({ metadata: { [TOKENS]: null } }));
  }

  /** Writes a file. Without `bytes` its content stays as it is. */
  private async write(key: string, file: StoredFile, bytes: ChangedBytes = new MovedBytes(key)): Promise<void> {
    const [, folder, , name = ""] = FILE_KEY.exec(key) ?? [];
    const object = this.locate(key);
    const metadata = writeObject({ name, isLaidBy: folder !== undefined }, file);
    if (!(bytes instanceof MovedBytes)) await object.save(Buffer.from(bytes), { resumable: false, metadata });
    // Somebody else may have moved the file in the meantime.
    else await orMissing(this.locate(bytes.from).copy(object, metadata));
  }

  private locate(key: string): File {
    const [, folder = "", bucket, name] = FILE_KEY.exec(key) ?? [];
    return this.open(bucket).file(folder + name);
  }

  private open(name?: string): Bucket {
    const bucket = this.storage.bucket(name);
    // Everything that is done here can be done twice with the same result, so it is tried again after a lost
    // connection.
    bucket.storage.retryOptions.idempotencyStrategy = RETRY_ALWAYS;
    return bucket;
  }
}

/** The value of `IdempotencyStrategy.RetryAlways`, so that the library needn't be loaded for its name. */
const RETRY_ALWAYS = 0;

const MOST_AT_ONCE = 50;

async function doEach<Item>(items: readonly Item[], work: (item: Item) => Promise<unknown>): Promise<void> {
  const left = items.values();
  const takeOn = async () => {
    for (const item of left) await work(item);
  };
  await Promise.all(Array.from({ length: MOST_AT_ONCE }, takeOn));
}

const orMissing = <Answer>(asked: Promise<Answer>): Promise<Answer | undefined> =>
  asked.catch((error: { code?: unknown }) => {
    if (error.code === 404) return undefined;
    throw error;
  });
