/*
 * Fills the database with what a support team works on: accounts with small stores, stored
 * identity photos, support threads and team chats. addSampleOffice runs the parts in one change;
 * addTeamChats and addAccount first look for records of their own and stop if they are there, so a
 * repeated run does not reset what has happened since. Stores, profiles and chats are written
 * under the account's own path, and noteInDirectory copies a summary of a store to the directory.
 * That summary is read from the stored record, so it has to follow the writes it reflects.
 */
import { readFileSync } from "node:fs";
import { normalizeChatMessage } from "../../../src/chat/records/chatMessage";
import { permissionCatalog } from "../../../src/core/rules/permissions";
import { accountUid, sampleClient, sampleMaker } from "../../auth/samplePeople";
import { addTime } from "../../chance";
import type { Database } from "../../database";
import { isStoreDeleted } from "../../deletion/deletedStores";
import { noteStores } from "../../deletion/directoryEntry";
import type { Draft } from "../../draft";
import { keepFile } from "../../files/storedFiles";
import type { PlainRecord } from "../../firestore/values";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import { SAMPLE_STORE_ID } from "../../sampleStore";
import { addSupportMessage, openSupportThread, type SupportSide } from "../../support/supportThreads";
import { shopGoods } from "../catalog";
import { hashSamplePin } from "../pin";
import { createSampleCategories, createSampleProducts } from "../products";
import { createSampleChats, team } from "./chats";
import { getIdentityPhotoFile, identityPhotoKinds } from "./identityPhotos";

interface SampleAccount {
  uid: string;
  name: string;
  email: string;
}

const MINUTE_MS = 60_000;
/**
 * Swaps sub for the uid derived from it, under which the account's records are kept.
 */
const toAccount = ({ sub, ...person }: typeof sampleMaker): SampleAccount => ({ ...person, uid: accountUid(sub) });

/**
 * Adds what Quorvi's own staff work with: a member of this staff with a small store of her own, a client whose store
 * waits until somebody has looked at her photos, and two stores that wrote to support. What exists already stays as it
 * is.
 */
export async function addSampleOffice(database: Database, owner: SampleAccount, bucket: string): Promise<void> {
  // Hashed before the change begins, because the callback below is synchronous and cannot wait for
  // it.
  const pinHash = await hashSamplePin();
  await database.change((draft) => {
    addTeamChats(draft, owner, pinHash);
    addAccount(draft, toAccount(sampleMaker), { id: "quorvi-pruebas", name: "Tienda de Sofía", category: "Despensa" });
    const client = toAccount(sampleClient);
    const isNew = addAccount(draft, client, { id: "dulces-marta", name: "Dulces Marta", category: "Panadería" });
    // Tied to a new account, so that a later run does not block the store again after its photos
    // have been judged.
    if (isNew) waitForReview(draft, client, bucket);
  });
}

/** Adds an account as it is after its first day. Returns false if it exists already. */
function addAccount(
  draft: Draft,
  { uid, name, email }: SampleAccount,
  store: { id: string; name: string; category: string },
): boolean {
  const account = new PlainDocuments(draft, accountDataPath(uid));
  // A deleted store counts as existing too. Without this check, the next run would bring back what
  // had been removed.
  if (account.get("users", uid) || isStoreDeleted(draft, { ownerUid: uid, storeId: store.id })) return false;
  const createdAt = draft.now;
  const stamp = { storeId: store.id, createdAt };
  account.set("users", uid, { uid, role: "master", storeId: store.id, name, email, createdAt });
  account.set("stores", store.id, {
    id: store.id,
    name: store.name,
    countryCode: "CO",
    countryName: "Colombia",
    currencyCode: "COP",
    currencySymbol: "$",
    catalogCategories: createSampleCategories(shopGoods, createdAt).filter(
      (category) => "name" in category && category.name === store.category,
    ),
    createdAt,
  });
  // The owner gets the whole list of permissions, unlike the staff in addTeamChats, who get a few
  // by name.
  const permissions = permissionCatalog.map(({ id }) => id);
  const profile = { ...stamp, name, role: "master", isOwner: true, permissions, credentialUpdatedAt: createdAt };
  account.set("profiles", "owner", profile);
  // Builds the products of the whole shop and keeps those of one category. The name has to match
  // one in catalog.ts exactly, or the store gets no products.
  for (const product of createSampleProducts(shopGoods, stamp)) {
    if (product.categoryName === store.category) account.set("inventory", product.id, { ...product });
  }
  noteInDirectory(draft, { uid, name, email }, store.id);
  return true;
}

/** Enters the account in the directory, as its own device does when it creates a store. */
function noteInDirectory(draft: Draft, { uid, name, email }: SampleAccount, storeId: string): void {
  const store = new PlainDocuments(draft, accountDataPath(uid)).get("stores", storeId) ?? {};
  // Fields that the store lacks fall back to the state of a new one: not submitted, ready and not
  // blocked. A missing catalogEnabled counts as false further down.
  const { catalogVerificationStatus = "not_submitted", catalogStatus = "ready", catalogAccessBlocked = false } = store;
  const person = { uid, email, name, ownerEmail: email, createdAt: draft.now, lastSeen: draft.now };
  new PlainDocuments(draft, "").merge("developer_clients", uid, person);
  noteStores(draft, uid, storeId, {
    catalogVerificationStatus,
    catalogStatus,
    catalogAccessBlocked,
    catalogEnabled: store.catalogEnabled === true,
  });
}

/**
 * Makes a client wait for a review: her catalog was blocked, and she has sent the photos that prove her identity to
 * Quorvi's staff.
 */
function waitForReview(draft: Draft, client: SampleAccount, bucket: string): void {
  const storeId = "dulces-marta";
  const caller = { ...client, provider: "google.com" } as const;
  // A kind becomes a pair of its name and a description, and Object.fromEntries later turns the
  // pairs into an object with front, back and selfie. The path links the record to the stored
  // file, so the same value goes to keepFile and into the description. For the front it is
  // storeMedia/dulces-marta/verification/verification-front/front/cedula.webp.
  const assets = identityPhotoKinds.map((kind) => {
    const path = `storeMedia/${storeId}/verification/verification-${kind}/${kind}/cedula.webp`;
    const bytes = readFileSync(getIdentityPhotoFile(kind));
    const description = { contentType: "image/webp", metadata: { ownerUid: client.uid, visibility: "verification" } };
    keepFile(draft, { caller, place: { bucket, name: path }, description }, bytes);
    return [
      kind,
      {
        path,
        url: "",
        contentType: "image/webp",
        size: bytes.length,
        visibility: "verification",
        uploadedAt: draft.now,
      },
    ];
  });
  new PlainDocuments(draft, accountDataPath(client.uid)).update("stores", storeId, {
    catalogEnabled: false,
    catalogStatus: "blocked",
    catalogAccessBlocked: true,
    catalogIdentityRequired: true,
    catalogVerificationStatus: "pending_review",
    catalogVerificationAssets: Object.fromEntries(assets),
    catalogVerificationUpdatedAt: draft.now,
    updatedAt: draft.now,
  });
  // Noted again after the update, since addAccount entered the store as not submitted and not
  // blocked.
  noteInDirectory(draft, client, storeId);
  writeToSupport(draft, client, storeId, [
    ["store", 26, "Hola. Bloquearon mi catálogo y ya envié las fotos de la cédula."],
    ["store", 25, "¿Cuánto se demora la revisión? Tengo pedidos para el sábado."],
  ]);
}

/** Adds the chats between the people of the sample store, and a question that their owner has sent to support. */
function addTeamChats(draft: Draft, owner: SampleAccount, pinHash: string): void {
  const account = new PlainDocuments(draft, accountDataPath(owner.uid));
  const storeId = SAMPLE_STORE_ID;
  // The chat record, written further down, marks this work as done. Without the sample store there
  // is nothing to add to, so addSampleStore has to run before.
  if (!account.get("stores", storeId) || account.get("internal_chats", storeId)) return;
  const common = { storeId, createdAt: draft.now, credentialUpdatedAt: draft.now, securityMode: "pin4", pinHash };
  // The id is also the key of the name in team and the sender in the chats, so the three agree.
  // Both profiles share one PIN hash.
  const add = (id: "stockroom" | "courier", profile: PlainRecord) =>
    account.set("profiles", id, { ...common, ...profile, name: team[id] });
  add("stockroom", { role: "sales", permissions: ["inventory_edit", "catalog_manage"] });
  add("courier", { role: "seller", permissions: ["orders"] });
  account.set("internal_chats", storeId, { id: storeId, storeId, ...createSampleChats(draft.now) });
  account.update("stores", storeId, { internalChatEnabled: true, updatedAt: draft.now });
  noteInDirectory(draft, owner, storeId);
  writeToSupport(draft, owner, storeId, [
    ["store", 190, "Buenas. ¿Puedo imprimir los recibos en una impresora de 58 mm?"],
    ["developer", 171, "¡Hola, Ana! Sí. En Administración, abre Recibos y elige el ancho de 58 mm."],
    ["store", 168, "Ya quedó. Muchas gracias."],
  ]);
  // The thread ends with a message from the store, which would leave it unread for the staff. This
  // has to come after the messages, or they would set it again.
  openSupportThread(draft, { ownerUid: owner.uid, storeId }).changeRecord({ unreadDeveloper: false });
}

type SupportLine = [from: SupportSide, minutesAgo: number, text: string];

function writeToSupport(draft: Draft, client: SampleAccount, storeId: string, lines: SupportLine[]): void {
  const place = { ownerUid: client.uid, storeId };
  const store = new PlainDocuments(draft, accountDataPath(client.uid)).get("stores", storeId);
  const known = { clientEmail: client.email, clientName: client.name, storeName: store?.name };
  for (const [index, [from, minutesAgo, text]] of lines.entries()) {
    // The store's side writes under the profile id of its owner, and the staff's side serves as
    // its own id.
    const senderId = from === "store" ? "owner" : from;
    const createdAt = addTime(draft.now, -minutesAgo * MINUTE_MS);
    const message = normalizeChatMessage({
      id: `${storeId}-${index + 1}`,
      text,
      createdAt,
      senderId,
      senderName: from === "store" ? client.name : "Soporte Quorvi",
      readBy: [senderId],
    });
    addSupportMessage(draft, place, { message: { ...message, from }, client: known });
    // Sets the thread's time back to that of the message, so that it does not show the moment of
    // the run. The lines go in from old to new, so the last one leaves the right time: 168 minutes
    // ago for the question about the printer.
    openSupportThread(draft, place).changeRecord({ lastMessageAt: createdAt });
  }
}
