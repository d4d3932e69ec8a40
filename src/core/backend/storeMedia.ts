import { readBase64AsBlob } from "../native/fileContents";
import type { Fields } from "../rules/cloudValues";
import { drawRandomCharacters } from "../rules/codes";
import { isStoreMediaDataUrl } from "../rules/inlineImages";
import { removeAccents, toLowerText, toText } from "../rules/text";
import { awaitCloudWrite } from "./awaitedWrites";
import type { StoreMediaOwnerContext } from "./storeOwnership";

/** A store's own pictures, sent to the cloud. The record keeps their address in place of the picture. */
type StoreMediaKind =
  | "logo"
  | "about"
  | "category"
  | "profile"
  | "watermark"
  | "verification-front"
  | "verification-back"
  | "verification-selfie";

/** What the record keeps of a picture beside its address. */
interface StoreMediaAsset {
  path: string;
  /** The public address. Empty for photos that prove somebody's identity: nobody opens those by an address. */
  url: string;
  contentType: string;
  size: number;
  kind: StoreMediaKind;
  ownerId: string;
  index: number;
  visibility: "public" | "verification";
  uploadedAt: string;
}

interface StoreMediaPlace extends Omit<StoreMediaOwnerContext, "profileInviteSessionId"> {
  profileInviteSessionId?: string;
  kind: StoreMediaKind;
  /** Whose picture it is within the store: "main" for the logo, a profile's id for its photo. */
  ownerId?: string;
  /** The picture's place among several. */
  index?: number;
}

interface StoredMediaValue {
  /** The text that the store's record keeps for the picture. */
  value: string;
  asset: StoreMediaAsset | null;
  uploaded: boolean;
}

/** Sends a picture that still lies in the record as text. Anything else, such as an address, stays what it is. */
export async function uploadStoreMediaValue({
  value,
  ...place
}: StoreMediaPlace & { value: unknown }): Promise<StoredMediaValue> {
  const text = toText(value).trim();
  if (!isStoreMediaDataUrl(text)) return { value: text, asset: null, uploaded: false };
  const asset = await uploadStoreMediaDataUrl(text, place);
  return { value: asset.url, asset, uploaded: true };
}

interface StoreMediaList extends Omit<StoreMediaPlace, "ownerId" | "index"> {
  values: readonly unknown[];
  /** Each picture's owner id is this prefix and its place in the list. */
  ownerPrefix: string;
  /** Pictures that were sent earlier, as the record keeps them. */
  existingAssets: readonly Fields[];
}

/**
 * Sends a list's pictures one after the other. Those that are there already keep their assets, found by their address: when
 * one was taken out, the others stand at new places.
 */
export async function uploadStoreMediaValues({ values, ownerPrefix, existingAssets, ...place }: StoreMediaList) {
  const stored: { values: string[]; assets: Fields[] } = { values: [], assets: [] };
  for (const [index, given] of values.entries()) {
    const { value, asset } = await uploadStoreMediaValue({
      ...place,
      value: given,
      ownerId: `${ownerPrefix}-${index}`,
      index,
    });
    if (!value) continue;
    const kept = asset ?? existingAssets.find(({ url }) => url === value);
    stored.values.push(value);
    if (kept) stored.assets.push({ ...kept });
  }
  return stored;
}

const UPLOAD_LIMIT_MS = 120_000;

async function uploadStoreMediaDataUrl(
  dataUrl: string,
  { storeId, accountOwnerUid, profileInviteSessionId = "", kind, ownerId = "main", index = 0 }: StoreMediaPlace,
): Promise<StoreMediaAsset> {
  const isPublic = !isVerification(kind);
  const picture = decodeStoreMediaDataUrl(dataUrl, kind);
  const [folder, folderOwner] = kind === "watermark" ? ["logo", `watermark-${ownerId}`] : [kind, ownerId];
  const visibility = isPublic ? "public" : "verification";
  const names = {
    storeId: slugifyMediaSegment(storeId, "store"),
    kind: slugifyMediaSegment(folder, "logo"),
    ownerId: slugifyMediaSegment(folderOwner, "main"),
  };
  const fileName = buildMediaFileName("img", index, picture.type);
  const path = ["storeMedia", names.storeId, visibility, names.kind, names.ownerId, fileName].join("/");

  const [{ firebaseStorage }, { getDownloadURL, ref, uploadBytes }] = await loadFileService();
  const file = ref(firebaseStorage, path);
  const url = await awaitCloudWrite(async () => {
    await uploadBytes(file, picture, {
      contentType: picture.type,
      ...(isPublic && { cacheControl: "public, max-age=31536000, immutable" }),
      customMetadata: {
        ...names,
        ownerUid: accountOwnerUid,
        profileInviteSessionId,
        visibility,
        uploadedBy: "quorvi-store-catalog",
        mediaVersion: "1",
      },
    });
    return isPublic ? getDownloadURL(file) : "";
  }, UPLOAD_LIMIT_MS);

  const uploadedAt = new Date().toISOString();
  return { path, url, contentType: picture.type, size: picture.size, kind, ownerId, index, visibility, uploadedAt };
}

/** A stored picture, read with the rights of whoever is signed in; empty when it can't be had. The caller releases it. */
export async function loadStoreMediaObjectUrl(path: string): Promise<string> {
  if (!path.startsWith("storeMedia/")) return "";
  try {
    const [{ firebaseStorage }, { getBlob, ref }] = await loadFileService();
    const picture = await getBlob(ref(firebaseStorage, path));
    return picture.size ? URL.createObjectURL(picture) : "";
  } catch {
    return "";
  }
}

/** Loads a photo that proves somebody's identity, and no other file. */
export async function loadVerificationMediaObjectUrl(path: string): Promise<string> {
  return path.includes("/verification/") ? loadStoreMediaObjectUrl(path) : "";
}

/** Few sessions send or read such files: the SDK's part for them is loaded by the first that does. */
export function loadFileService() {
  return Promise.all([import("./firebaseStorage"), import("firebase/storage")]);
}

const MEBIBYTE = 1_048_576;

function decodeStoreMediaDataUrl(dataUrl: string, kind: StoreMediaKind): Blob {
  const picture = readPictureDataUrl(dataUrl);
  if (picture === undefined) throw new Error("store-media-invalid-data-url");
  if (!picture?.size) throw new Error("store-media-empty-image");
  if (picture.size > (isVerification(kind) ? 7 : 5) * MEBIBYTE) throw new Error("store-media-image-too-large");
  return picture;
}

/** A picture that lies in a record as text. Undefined for any other text, null for one that is empty. */
export function readPictureDataUrl(dataUrl: string): Blob | null | undefined {
  if (!isStoreMediaDataUrl(dataUrl)) return undefined;
  const type = /^\s*data:([^;,]+)/.exec(dataUrl)?.[1]?.toLowerCase() ?? "";
  try {
    return readBase64AsBlob(dataUrl, type.replace("image/jpg", "image/jpeg"));
  } catch {
    return undefined;
  }
}

function isVerification(kind: StoreMediaKind): boolean {
  return kind.startsWith("verification-");
}

const MAX_SEGMENT_LENGTH = 80;

/** A name as a part of a file's path in the cloud. */
export function slugifyMediaSegment(name: unknown, fallback: string): string {
  const segment = removeAccents(toText(name))
    .replace(/[^\w-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  return segment.slice(0, MAX_SEGMENT_LENGTH) || fallback;
}

/**
 * Makes a name that was never used before: browsers may keep a published picture for good, so none is ever replaced.
 */
export function buildMediaFileName(prefix: "img" | "thumb", index: number, contentType: string): string {
  // Pages opened over plain HTTP in the local network have no UUIDs.
  const id = globalThis.crypto?.randomUUID?.() ?? `${Date.now()}-${drawRandomCharacters(8)}`;
  const extension = /png|jpe?g/.exec(contentType)?.[0].replace("jpeg", "jpg") ?? "webp";
  return `${prefix}-${index}-${id}.${extension}`;
}

const UPLOAD_MESSAGES: [sign: string, message: string][] = [
  [
    "store-media-image-too-large",
    "La imagen es demasiado pesada. Elige una imagen mas liviana o vuelve a ajustarla antes de guardar.",
  ],
  ["store-media-invalid-data-url", "La imagen tiene un formato no compatible. Selecciona una foto JPG, PNG o WebP."],
  ["store-media-empty-image", "La imagen seleccionada esta vacia. Intenta elegir otra."],
  [
    "store-media-ownership-not-ready",
    "Quorvi aun esta preparando permisos de media para esta tienda. Espera unos segundos e intenta guardar de nuevo.",
  ],
];

export function getStoreMediaUploadErrorMessage(
  error: unknown,
  fallback = "No se pudo subir la media de la tienda",
): string {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  const text = toText(message);
  if (
    code === "storage/unauthorized" ||
    /storage\/unauthorized|user does not have permission/.test(toLowerText(text))
  ) {
    return "No tienes permiso para subir fotos a esta tienda. Pídeselo a su dueño.";
  }
  // The SDK speaks English, and to programmers.
  const sentence = text.startsWith("Firebase ") ? "" : text;
  return UPLOAD_MESSAGES.find(([sign]) => text.includes(sign))?.[1] ?? (sentence || fallback);
}
