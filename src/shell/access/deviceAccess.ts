import { signOut } from "firebase/auth";
import { backendAuth } from "../../core/backend/backendAuth";
import { isAuditModeRequested } from "../../core/diagnostics/supportSwitches";
import { readLanguagePreference } from "../../core/preferences/language";
import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { showNotification } from "../services/notices";
import { isInviteMode, useInvite } from "../state/invite";
import { getDeviceIdentity } from "./deviceIdentity";
import { parseProfileQrToken, showInviteInAddress } from "./inviteLinks";
import { type DeviceAccessAnswer, profileInviteClient } from "./profileInviteClient";
import { openTechnicalSession } from "./technicalSession";

/**
 * A member of the staff asks to enter a store with a device of their own. The device signs in without a name for it; that
 * session is kept while the request runs, and ended when it fails.
 */
const FLOW_KEY = "quorvi-profile-invite-access-code-flow";

export const isAccessFlowRunning = () => readStored(FLOW_KEY) === "1";

/**
 * Clears the mark of a running request. A start does it too, since a page that was closed in the middle of one has left
 * the mark behind.
 */
export const forgetAccessFlow = () => removeStored(FLOW_KEY);

export function requestDeviceAccessWithCode(code: string, requesterName: string): Promise<void> {
  const isEnglish = readLanguagePreference() === "en";
  return runAccessFlow({
    method: "code",
    request: () => profileInviteClient.requestDeviceWithCode({ code, requesterName, ...getDeviceIdentity() }),
    approvedNotice: isEnglish ? "Device authorized" : "Dispositivo autorizado",
    pendingNotice: isEnglish
      ? "Request sent. Wait for the administrator to approve it."
      : "Solicitud enviada. Espera la aprobación del administrador.",
    failure: isEnglish
      ? "Access could not be requested with this code."
      : "No se pudo solicitar acceso con este código.",
  });
}

export async function redeemQrAccess(scannedText: string): Promise<void> {
  const token = parseProfileQrToken(scannedText);
  if (!token) {
    const message = "El QR no corresponde a un ingreso de Quorvi.";
    showNotification(message, "error");
    throw new Error(message);
  }
  return runAccessFlow({
    method: "qr",
    request: () =>
      profileInviteClient.redeemQrSession({ token, requesterName: "Ingreso por QR", ...getDeviceIdentity() }),
    approvedNotice: "Dispositivo autorizado por QR",
    pendingNotice: "Solicitud enviada. Espera la aprobación del administrador.",
    failure: "No se pudo ingresar con este QR.",
  });
}

interface AccessFlow {
  method: "code" | "qr";
  request: () => Promise<DeviceAccessAnswer>;
  approvedNotice: string;
  pendingNotice: string;
  failure: string;
}

/** Rejects with a message for the person, which stands beside what they typed too. */
async function runAccessFlow({ method, request, approvedNotice, pendingNotice, failure }: AccessFlow): Promise<void> {
  writeStored(FLOW_KEY, "1");
  try {
    await openTechnicalSession();
    const answer = await request();
    applyDeviceAccessResult(answer, method);
    showNotification(answer.status === "approved" ? approvedNotice : pendingNotice);
  } catch (error) {
    // On a device that already belongs to a store, its session serves for this one too.
    const isNeeded = isInviteMode() || isAuditModeRequested();
    if (backendAuth.currentUser?.isAnonymous && !isNeeded) await signOut(backendAuth).catch(() => {});
    const message = (error instanceof Error && error.message) || failure;
    showNotification(message, "error");
    throw new Error(message, { cause: error });
  } finally {
    forgetAccessFlow();
  }
}

/** Makes this an invited device from here on, whether or not the administrator has agreed yet. */
function applyDeviceAccessResult(answer: DeviceAccessAnswer, method: AccessFlow["method"]): void {
  const inviteId = answer.inviteId?.trim();
  if (!inviteId) throw new Error("La tienda no devolvio una invitacion valida.");
  const approved = answer.status === "approved";
  useInvite.setState({
    inviteId,
    access: {
      loading: approved,
      requesting: false,
      verifying: false,
      invite: {
        ok: true,
        approved,
        deviceStatus: answer.status || "pending",
        requestId: answer.requestId ?? "",
        accessMethod: answer.accessMethod || method,
        approvalAlreadyRequested: !approved,
        store: answer.store ?? {},
      },
      profiles: [],
      error: "",
    },
  });
  showInviteInAddress(inviteId);
}
