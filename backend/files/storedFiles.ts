import { createHash } from "node:crypto";
import {
  isPublicFile,
  isSizeAllowed,
  isTypeAllowed,
  mayAddFile,
  mayChangeFile,
  mayReadFile,
  type Visitor,
} from "../accessRules";
import type { Caller } from "../auth/tokens";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import { changeDescription, type FileDescription } from "./fileDescription";

/** Where a file is: `name` is its whole path in the bucket. */
export interface FilePlace {
  bucket: string;
  name: string;
}

export interface StoredFile extends FileDescription {
  /** The account that it belongs to, settled at the upload: no description gives a file away. */
  ownerUid: string;
  size: number;
  md5Hash: string;
  /** Part of a public file's address, as the SDK wants it. Nothing asks for it: private files have no such address. */
  downloadToken: string;
  generation: string;
  /** Counts the descriptions of these bytes. */
  metageneration: number;
  timeCreated: string;
  updated: string;
}

/** An upload as it arrived: what the client says about the file isn't checked yet. */
export interface Upload {
  caller: Caller | undefined;
  place: FilePlace;
  description: Record<string, unknown>;
}

export function fileTable(bucket: string): string {
  return `files/${bucket}`;
}

/** Each file has one entry of bytes, so that new ones take the place of the old. */
export function bytesKey({ bucket, name }: FilePlace): string {
  return `${fileTable(bucket)}/${name}`;
}

/** For functions, which see to themselves who may know of it. */
export function getStoredFile(reader: RowReader, { bucket, name }: FilePlace): StoredFile | undefined {
  return reader.get<StoredFile>(fileTable(bucket), name);
}

export function findReadableFile(visitor: Visitor, place: FilePlace): StoredFile {
  const file = findFile(visitor, place);
  if (!mayReadFile(visitor, place.name, file.ownerUid)) throw permissionDenied();
  return file;
}

/** What the file says of itself, and the account that it is uploaded for: refused to who may not do so. */
export function checkUpload({ caller, place, description: given }: Upload, reader: RowReader) {
  const description = changeDescription({ headers: {}, metadata: {} }, given);
  const ownerUid = description.metadata.ownerUid ?? "";
  const visitor = { caller, reader };
  const present = getStoredFile(reader, place);
  const isFree = !present || mayChangeFile(visitor, place.name, present.ownerUid);
  if (!isFree || !mayAddFile(visitor, place.name, ownerUid)) throw permissionDenied();
  if (!isTypeAllowed(place.name, description.headers.contentType)) throw permissionDenied();
  return { ...description, ownerUid };
}

export function keepFile(draft: Draft, upload: Upload, bytes: Uint8Array): StoredFile {
  const checked = checkUpload(upload, draft);
  if (!isSizeAllowed(upload.place.name, bytes.length)) throw permissionDenied();
  const now = draft.now;
  const file: StoredFile = {
    ...checked,
    size: bytes.length,
    md5Hash: createHash("md5").update(bytes).digest("base64"),
    downloadToken: draft.newId(),
    generation: String(Date.now()),
    metageneration: 1,
    timeCreated: now,
    updated: now,
  };
  draft.set(fileTable(upload.place.bucket), upload.place.name, file);
  draft.setBytes(bytesKey(upload.place), bytes);
  return file;
}

export function describeFile(
  draft: Draft,
  caller: Caller | undefined,
  place: FilePlace,
  changes: Record<string, unknown>,
): StoredFile {
  const file = findOwnFile({ caller, reader: draft }, place);
  const description = changeDescription(file, changes);
  if (!isTypeAllowed(place.name, description.headers.contentType)) throw permissionDenied();
  const changed: StoredFile = {
    ...file,
    ...description,
    metageneration: file.metageneration + 1,
    updated: draft.now,
  };
  draft.set(fileTable(place.bucket), place.name, changed);
  return changed;
}

export function deleteFile(draft: Draft, caller: Caller | undefined, place: FilePlace): void {
  findOwnFile({ caller, reader: draft }, place);
  draft.delete(fileTable(place.bucket), place.name);
  draft.deleteBytes(bytesKey(place));
}

/** The file as the protocol writes it. */
export function fileResource({ bucket, name }: FilePlace, file: StoredFile): object {
  const { headers, metadata, size, metageneration, downloadToken, ownerUid: _ownerUid, ...others } = file;
  return {
    bucket,
    name,
    ...headers,
    ...others,
    ...(Object.keys(metadata).length > 0 ? { metadata } : {}),
    size: String(size),
    metageneration: String(metageneration),
    ...(isPublicFile(name) && { downloadTokens: downloadToken }),
  };
}

export function permissionDenied(): ServiceError {
  return new ServiceError("PERMISSION_DENIED", "Permission denied.");
}

function findFile({ reader }: Visitor, place: FilePlace): StoredFile {
  const file = getStoredFile(reader, place);
  if (!file) throw new ServiceError("NOT_FOUND", `There is no file at ${place.name}.`);
  return file;
}

function findOwnFile(visitor: Visitor, place: FilePlace): StoredFile {
  const file = findFile(visitor, place);
  if (!mayChangeFile(visitor, place.name, file.ownerUid)) throw permissionDenied();
  return file;
}
