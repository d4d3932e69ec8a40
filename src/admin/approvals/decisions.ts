import { getDocFromServer } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getBackendErrorReason } from "../../core/backend/cloudErrors";
import { getCloudTime } from "../../core/backend/cloudTime";
import { type CredentialMode, getCredentialModeLabel, isValidCredential } from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationDecision, AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { type DiscountRequest, getRequestedSubtotal } from "../../pos/cart/discounts/discountRequest";
import { keepStockNote } from "../../pos/sync/stockNotes";
import { ORDER_LEFT_OPEN } from "../../sales/voiding/voidPlan";
import { type ShowNotification, UNTIL_READ } from "../../ui/feedback/notification";
import { hashCredential } from "../team/profileCredential";
import type { ProfileNews } from "../team/teamActions";
import {
  type ApprovalEffect,
  ApprovalRefusal,
  CHANGED_TEXT,
  type DecisionWrite,
  planApprovalEffect,
} from "./approvalEffects";
import { commitDecision, commitNewCredential } from "./commitDecision";
import { type Answer, describeAnswer } from "./requestAnswer";

export type Decision = "approved" | "rejected";

interface DecisionServices {
  storeId: string;
  /** The person who decides. */
  administrator: Pick<TeamProfile, "id" | "name">;
  getActiveInventory: () => readonly InventoryProduct[];
  /** Returns all requests of the store, answered or not. */
  getRequests: () => readonly AuthorizationLog[];
  /** Removes a request from the list before the cloud has answered, or puts it back. */
  markDecided: (requestId: string, isDecided: boolean) => void;
  onCloudRecordsWritten: (collection: DecisionWrite["collection"], records: { id: string }[]) => void;
  onCloudRecordDeleted: (collection: DecisionWrite["collection"], id: string) => void;
  /** Called when the cloud has more units of some products than the device knows. */
  onStockReturned: () => void;
  onProfileSaved: (profile: ProfileNews) => void;
  notifyAuthorizationDecision: (decision: AuthorizationDecision) => void;
  showNotification: ShowNotification;
}

interface RequestPlace {
  collection: "authorization_logs" | "discount_requests";
  id: string;
}

/** The request must still be open when the answer is written. */
const PENDING = { status: "pending" };

/** What the administrator saw and typed. */
interface DecisionView {
  /** The record that the request is about. */
  shown?: StoreRow | undefined;
  /** The new PIN for a person who forgot theirs. */
  credential?: { text: string; mode: CredentialMode };
  /** True to open a till with less cash without taking the difference out of the profit again. */
  isDifferenceNoted?: boolean;
}

/**
 * Creates the actions that answer requests. Each resolves to false when the request is still open, so that it stays on
 * the list.
 */
export function createDecisions(services: DecisionServices) {
  const { storeId, administrator, showNotification } = services;

  const decideDiscountRequest = (request: DiscountRequest, decision: Decision, percent: number): Promise<boolean> => {
    const place = { collection: "discount_requests", id: request.id } as const;
    return decide(place, "No se pudo registrar la autorización", async () => {
      const approvedDiscount = decision === "approved" ? percent : 0;
      const answer = { ...describeAnswer(decision, administrator.name, getCloudTime()), approvedDiscount };
      const log = buildDiscountLog(request, answer, administrator);
      await commit(place, answer, {
        writes: [
          { ...place, mode: "update", data: answer, expected: PENDING },
          { collection: "authorization_logs", id: log.id, mode: "set", data: log },
        ],
      });
      tellRequester(request.id, request.cashierId, decision);
      showNotification(decision === "approved" ? "Descuento aprobado" : "Descuento rechazado");
    });
  };

  const decideAuthorization = async (
    request: AuthorizationLog,
    decision: Decision,
    { shown, credential = { text: "", mode: "pin4" }, isDifferenceNoted = false }: DecisionView = {},
  ): Promise<boolean> => {
    const isNewCredential = request.type === "pin_reset" && decision === "approved";
    if (isNewCredential && !isValidCredential(credential.text, credential.mode)) {
      showNotification(`La nueva clave debe cumplir: ${getCredentialModeLabel(credential.mode)}`, "error");
      return false;
    }
    const place = { collection: "authorization_logs", id: request.id } as const;
    return decide(place, "No se pudo actualizar la autorización", async () => {
      let isOrderLeft = false;
      const answer = {
        ...describeAnswer(decision, administrator.name, getCloudTime()),
        approvedByProfileId: administrator.id,
      };
      if (isNewCredential) await giveCredential(request, answer, credential);
      else {
        const approval = {
          shown,
          administratorName: administrator.name,
          now: answer.updatedAt,
          activeInventory: services.getActiveInventory(),
          requests: services.getRequests(),
          isDifferenceNoted,
        };
        const effect = decision === "approved" ? await planApprovalEffect(request, approval) : undefined;
        const answered: DecisionWrite = { ...place, mode: "update", data: answer, expected: PENDING };
        await commit(place, answer, { ...effect, writes: [answered, ...(effect?.writes ?? [])] });
        isOrderLeft = effect?.isOrderLeft === true;
      }
      tellRequester(request.id, request.profileId, decision);
      const approved = `Autorizacion aprobada y venta anulada. ${ORDER_LEFT_OPEN}`;
      if (isOrderLeft) showNotification(approved, "warning", UNTIL_READ);
      else showNotification(decision === "approved" ? "Autorizacion aprobada" : "Autorizacion rechazada");
    });
  };

  const decide = async (place: RequestPlace, failureText: string, answer: () => Promise<void>): Promise<boolean> => {
    services.markDecided(place.id, true);
    try {
      await answer();
      return true;
    } catch (error) {
      const isOver = await takeOverAnswer(place).catch(() => false);
      if (!isOver) services.markDecided(place.id, false);
      const isChanged = getBackendErrorReason(error) === "record-changed";
      const reason = error instanceof ApprovalRefusal ? error.message : isChanged ? CHANGED_TEXT : failureText;
      showNotification(isOver ? "Esta solicitud ya no espera respuesta." : reason, "error");
      return isOver;
    }
  };

  /**
   * Returns true when the request is no longer open, and updates the device. Another administrator may have answered
   * it, or the person who asked has withdrawn it.
   */
  const takeOverAnswer = async (place: RequestPlace): Promise<boolean> => {
    const { collection, id } = place;
    const request = await readRequest(place);
    if (request?.status === "pending") return false;
    if (request) services.onCloudRecordsWritten(collection, [{ ...request, id }]);
    else services.onCloudRecordDeleted(collection, id);
    return true;
  };

  const commit = async (place: RequestPlace, answer: Answer, effect: ApprovalEffect) => {
    const key = { storeId, requestId: place.id, decision: answer.status, administratorId: administrator.id };
    await confirmAnswer(place, answer, commitDecision(key, effect));
    for (const { collection, id, mode, data } of effect.writes) {
      if (mode === "delete") services.onCloudRecordDeleted(collection, id);
      else services.onCloudRecordsWritten(collection, [{ ...data, id }]);
    }
    if (effect.returnedStock) services.onStockReturned();
    if (effect.stockNote) await keepStockNote(effect.stockNote);
  };

  const giveCredential = async (
    request: AuthorizationLog,
    answer: Answer,
    { text, mode }: { text: string; mode: CredentialMode },
  ) => {
    const change = {
      pinHash: await hashCredential(text),
      securityMode: mode,
      credentialUpdatedAt: answer.updatedAt,
      updatedAt: answer.updatedAt,
      pinResetBy: administrator.name,
    };
    const place = { collection: "authorization_logs", id: request.id } as const;
    await confirmAnswer(place, answer, commitNewCredential(request, answer, change));
    services.onProfileSaved({ id: request.profileId, storeId, ...change, pin: undefined });
    services.onCloudRecordsWritten("authorization_logs", [{ ...answer, id: request.id }]);
  };

  const tellRequester = (authorizationId: string, requesterProfileId: string, decision: Decision) =>
    services.notifyAuthorizationDecision({
      eventType: `authorization_${decision}`,
      authorizationId,
      requesterProfileId,
    });

  return { decideDiscountRequest, decideAuthorization };
}

async function readRequest({ collection, id }: RequestPlace) {
  return (await awaitCloudWrite(() => getDocFromServer(accountDoc(collection, id)))).data();
}

/** Waits for the answer to be saved. After an error it checks the cloud, which may have saved it in spite of that. */
async function confirmAnswer(place: RequestPlace, answer: Answer, commit: Promise<void>): Promise<void> {
  try {
    await commit;
  } catch (error) {
    const request = await readRequest(place).catch(() => undefined);
    if (request?.status !== answer.status || request.updatedAt !== answer.updatedAt) throw error;
  }
}

/** Builds the history's entry for a discount, because the request itself is deleted together with its sale. */
function buildDiscountLog(
  request: DiscountRequest,
  answer: Answer & { approvedDiscount: number },
  administrator: DecisionServices["administrator"],
) {
  const { status, approvedDiscount, updatedAt } = answer;
  const customerName = request.customerName || "Cliente Final";
  return {
    id: `discount-${request.id}`,
    storeId: request.storeId,
    type: "discount",
    status,
    discountRequestId: request.id,
    cashierId: request.cashierId || "",
    cashierName: request.cashierName || "",
    customerId: request.customerId || "anonymous",
    customerName,
    requestedDiscount: request.requestedDiscount,
    approvedDiscount,
    subtotal: getRequestedSubtotal(request),
    totalCOGS: Number(request.totalCOGS) || 0,
    approvedBy: administrator.name,
    approvedByProfileId: administrator.id,
    description: `Descuento ${status === "approved" ? "aprobado" : "rechazado"} para ${customerName}`,
    date: updatedAt,
    requestDate: request.date,
    updatedAt,
  };
}
