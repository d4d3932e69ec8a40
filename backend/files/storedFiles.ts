import { createHash } from "node:crypto";
import type { Caller } from "../auth/tokens";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import {
  isPublicFile,
  isSizeAllowed,
  isTypeAllowed,
  mayAddFile,
  mayChangeFile,
  mayReadFile,
} from "../rights/fileAccess";
import type { Visitor } from "../rights/storeAccess";
import { changeDescription, type FileDescription } from "./fileDescription";

/** Where a file is: `name` is its whole path in the bucket. */
export interface FilePlace {
  bucket: string;
  name: string;
}

export interface StoredFile extends FileDescription {
  /**
   * The account that the file belongs to. It is settled at the upload, so that no later description can give the file
   * away.
   */
  ownerUid: string;
  size: number;
  md5Hash: string;
  /**
   * A part of the address of a public file that the SDK requires. Nothing checks it. Private files have no such
   * address.
   */
  downloadToken: string;
  generation: string;
  /** Counts how often the file was described since its bytes were uploaded. */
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

/** Returns the key of a file's bytes. Each file has only one, so that new bytes replace the old ones. */
export function bytesKey({ bucket, name }: FilePlace): string {
  return `${fileTable(bucket)}/${name}`;
}

/** Returns a file without checking access. Functions that use it decide themselves who may know of the file. */
export function getStoredFile(reader: RowReader, { bucket, name }: FilePlace): StoredFile | undefined {
  return reader.get<StoredFile>(fileTable(bucket), name);
}

export function findReadableFile(visitor: Visitor, place: FilePlace): StoredFile {
  const file = findFile(visitor, place);
  if (!mayReadFile(visitor, place.name, file.ownerUid)) throw permissionDenied();
  return file;
}

/**
 * Checks an upload, and returns what the file says about itself and the account that it is uploaded for. Refuses
 * callers who may not upload it.
 */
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

/** Describes a file in the form of the protocol. */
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
