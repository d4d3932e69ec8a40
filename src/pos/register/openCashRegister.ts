import { accountDoc } from "../../core/backend/accountPaths";
import { transactNow } from "../../core/backend/writeNow";
import { formatMoney } from "../../core/rules/money";
import { subtractAmount, withoutDust } from "../../core/rules/recordAmounts";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { consumeApproval, requestAuthorization } from "../../customers/authorizations/authorizationLog";
import type { PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { getSuggestedBase, type ShiftRecord } from "./cashTurns";
import { explainRegisterError } from "./registerCloud";
import { buildTurn, planTurnOpening, type TurnOpening } from "./turnOpening";

export const OPENING_LABEL = "Preparando carrito...";

/** Begins the profile's turn, or asks the administrators for it where the drawer holds another amount than it should. */
export async function openCashRegister({ shell: shellStore }: PosStores, typedBase: string): Promise<void> {
  const shell = shellStore.getState();
  const { showNotification } = shell.actions;
  if (!typedBase.trim()) return showNotification("Ingresa una base valida", "error");
  const opening = planTurnOpening(shell, typedBase);
  try {
    if (opening.needsApproval) await requestBase(shell, opening);
    else await runWithBusyIndicator(OPENING_LABEL, () => startCashTurn(shell, opening));
  } catch (error) {
    const fallback = opening.needsApproval
      ? "No fue posible enviar la solicitud. Intenta nuevamente."
      : "No fue posible abrir la caja. Intenta nuevamente.";
    showNotification(explainRegisterError(error, fallback), "error");
  }
}

async function requestBase({ settings, actions }: PosShell, opening: TurnOpening): Promise<void> {
  const { base, ownClose, suggestedBase, turnId, requests, isApprovalPending } = opening;
  if (isApprovalPending) {
    actions.showNotification("La solicitud de base ya está pendiente de autorización", "error");
    return;
  }
  const { status } = await requestAuthorization(
    {
      // After a refusal, another question about the same base needs a new id.
      id: [turnId, base, requests.length].join("-"),
      storeId: settings.activeStoreId,
      type: "cash_base_difference",
      profile: settings.selectedProfile,
      description: `Solicitud de apertura con base ${formatMoney(base)} cuando el cierre anterior dejo ${formatMoney(suggestedBase)}.`,
      fields: {
        turnId,
        expectedBase: getSuggestedBase(ownClose),
        requestedBase: base,
        difference: withoutDust(base - suggestedBase),
        deductionAmount: subtractAmount(suggestedBase, base),
      },
    },
    actions,
  );
  if (status === "pending") {
    actions.showNotification("Solicitud enviada al administrador para autorizar la base de caja", "success");
  } else {
    // Another device had asked, and this one hasn't heard the answer.
    actions.showNotification("Esta solicitud ya tiene respuesta. Revisa la base e intenta nuevamente.", "warning");
  }
}

/** The turn and the approval that it uses up count together, or not at all. */
async function startCashTurn(shell: PosShell, opening: TurnOpening): Promise<void> {
  const { onCloudRecordsWritten, showNotification } = shell.actions;
  const { approval } = opening;
  const turn = buildTurn(shell, opening);
  const place = accountDoc("shifts", turn.id);
  const started = await transactNow(place, async (transaction) => {
    // The shift is already open, by another device, or by this one if the answer was lost.
    const known = (await transaction.get(place)).data() as ShiftRecord | undefined;
    if (known) return known;
    if (approval) await consumeApproval(transaction, approval.id, { consumedByShiftId: turn.id });
    transaction.set(place, turn);
    return turn;
  });
  if (approval && started.authorizationLogId === approval.id) {
    const { id, storeId } = approval;
    const consumed = { id, storeId, consumedAt: started.startTime, consumedByShiftId: started.id };
    onCloudRecordsWritten("authorization_logs", [consumed]);
  }
  onCloudRecordsWritten("shifts", [{ ...started }]);
  if (started.status !== "open") {
    throw new Error("Esta caja ya se abrió y se cerró en otro dispositivo. Revisa la base e intenta nuevamente.");
  }
  if (started.baseAmount === turn.baseAmount) showNotification("Caja Abierta Exitosamente", "success");
  else showNotification(`La caja ya estaba abierta con una base de ${formatMoney(started.baseAmount)}`, "warning");
}
