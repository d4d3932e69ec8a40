import { isCatalogPublishTimeout } from "../../../catalog/publish/publicationSteps";
import { developerClientDoc, ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { runCloudTransaction } from "../../../core/backend/cloudTransaction";
import { openDirectoryEntry } from "../../../core/backend/directoryEntry";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { type ClientStorePlace, republishClientCatalog } from "./republishClientCatalog";

export type Decision = "approved" | "rejected" | "blocked";

/** The signed-in member of Quorvi's staff. */
export interface Reviewer {
  uid: string;
  email: string | null;
}

const APPROVED = "Documento aprobado. Ya puedes activar y configurar el catálogo.";
const BLOCKED =
  "Catalogo bloqueado por revision de seguridad. Sube las fotos de identificacion para solicitar reactivacion.";

/** Returns the fields that a decision changes, in the store's record and in the directory. */
function describeVerdict(decision: Decision, reason = "") {
  const isOpen = decision === "approved";
  return {
    message: isOpen ? APPROVED : reason.trim() || (decision === "blocked" ? BLOCKED : ""),
    verdict: {
      catalogVerificationStatus: decision === "blocked" ? "identity_required" : decision,
      catalogEnabled: isOpen,
      catalogAccessBlocked: !isOpen,
      catalogStatus: isOpen ? "ready" : "blocked",
      catalogIdentityRequired: !isOpen,
    },
  };
}

/**
 * Saves the decision about a store's catalog in its record and in the directory, in one transaction. Buyers notice it
 * when the catalog is published again. Resolves to false when somebody else has decided meanwhile, and keeps that
 * decision.
 */
export async function decideVerification(
  { uid, storeId }: ClientStorePlace,
  { decision, reason, reviewer }: Review,
): Promise<boolean> {
  const { message, verdict } = describeVerdict(decision, reason);
  const place = ownerDoc(uid, "stores", storeId);
  return awaitCloudWrite(() =>
    runCloudTransaction(place.firestore, async (transaction) => {
      const store = await transaction.get(place);
      if (store.exists() && !isOpenTo(decision, store.data())) return false;
      const directory = await openDirectoryEntry(transaction, developerClientDoc(uid));
      const now = getCloudTime();
      const decided = { ...verdict, updatedAt: now };
      transaction.update(place, {
        ...decided,
        catalogVerificationDecisionMessage: message,
        catalogVerificationReviewedAt: now,
        catalogVerificationReviewedBy: reviewer.email || reviewer.uid,
      });
      const known = { ...store.data(), ...decided, id: storeId };
      directory.noteStores([known], { ...verdict, catalogVerificationMessage: message });
      return true;
    }),
  );
}

/**
 * Returns true when the decision is still possible. A catalog can always be blocked. Photos are judged only once, but
 * the same decision can be repeated, in case buyers don't see it yet.
 */
const isOpenTo = (decision: Decision, { catalogVerificationStatus }: Fields): boolean =>
  decision === "blocked" || ["pending_review", decision].includes(toText(catalogVerificationStatus));

interface Review {
  decision: Decision;
  reason: string;
  reviewer: Reviewer;
}

const TEXTS: Record<Decision, { done: string; unshown: string; failed: string }> = {
  approved: {
    done: "Catálogo aprobado",
    unshown: "Catálogo aprobado, pero los compradores todavía no lo ven",
    failed: "No se pudo actualizar la verificacion",
  },
  rejected: {
    done: "Catálogo rechazado",
    unshown: "Catálogo rechazado, pero los compradores todavía lo ven",
    failed: "No se pudo actualizar la verificacion",
  },
  blocked: {
    done: "Catalogo bloqueado. La tienda vera la solicitud de identificacion.",
    unshown: "Catálogo bloqueado, pero los compradores todavía lo ven",
    failed: "No se pudo bloquear el catalogo",
  },
};

export const PHOTOS_FOLLOW = "Algunas fotos salen cuando la tienda publique de nuevo.";

/**
 * Saves the decision and publishes it. Resolves to false when a part failed, after telling the person, who can repeat
 * it.
 */
export async function reviewCatalog(
  place: ClientStorePlace,
  review: Review,
  showNotification: ShowNotification,
): Promise<boolean> {
  const texts = TEXTS[review.decision];
  const what = review.decision === "blocked" ? "bloquear catalogo" : "verificar";
  if (!place.storeId) {
    showNotification(`No se encontro tienda para ${what}`, "error");
    return false;
  }
  try {
    if (!(await decideVerification(place, review))) {
      showNotification("Otra persona de Quorvi ya decidió sobre este catálogo.", "warning");
      return true;
    }
  } catch (error) {
    console.warn(`${texts.failed}:`, error);
    showNotification(texts.failed, "error");
    return false;
  }
  try {
    const { lacksPhotos } = await republishClientCatalog(place);
    showNotification(lacksPhotos ? `${texts.done}. ${PHOTOS_FOLLOW}` : texts.done);
    return true;
  } catch (error) {
    showNotification(describeOutcome(texts.unshown, error), "error");
    return false;
  }
}

/** Describes a failure. Messages of the cloud aren't shown, because they are in English and meant for programs. */
export function describeOutcome(what: string, error: unknown): string {
  console.warn(`${what}:`, error);
  const { code, message } = toFields(error);
  const reason = code || isCatalogPublishTimeout(error) ? "" : toText(message);
  return `${what}. ${reason || "Intenta de nuevo."}`;
}
