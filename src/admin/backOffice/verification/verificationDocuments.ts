import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import type { ShowNotification } from "../../../ui/feedback/notification";
import type { ClientStorePlace } from "./republishClientCatalog";

export const verificationPhotos = [
  { key: "front", label: "Cedula frontal", field: "catalogVerificationFront" },
  { key: "back", label: "Cedula posterior", field: "catalogVerificationBack" },
  { key: "selfie", label: "Foto con cedula", field: "catalogVerificationSelfie" },
] as const;

/** The path of a photo in the cloud. Photos from before these had a place of their own have an address instead. */
export interface VerificationPhoto {
  path: string;
  earlierAddress: string;
}

export type VerificationDocuments = Record<(typeof verificationPhotos)[number]["key"], VerificationPhoto>;

/** Resolves to null when there is nothing to show, after telling the person why. */
export async function readVerificationDocuments(
  { uid, storeId }: ClientStorePlace,
  showNotification: ShowNotification,
): Promise<VerificationDocuments | null> {
  const refuse = (message: string) => {
    showNotification(message, "error");
    return null;
  };
  if (!storeId) return refuse("No se encontro tienda para verificar");
  try {
    const store = (await awaitCloudWrite(() => getDocFromServer(ownerDoc(uid, "stores", storeId)))).data();
    if (!store) return refuse("No se encontraron documentos");
    const assets = toFields(store.catalogVerificationAssets);
    const photos = verificationPhotos.map(({ key, field }) => [
      key,
      { path: toText(toFields(assets[key]).path), earlierAddress: toText(store[field]) },
    ]);
    return Object.fromEntries(photos);
  } catch {
    return refuse("No se pudieron cargar los documentos");
  }
}
