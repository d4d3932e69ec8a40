/*
 * Carries out what the device access screen can do: read the requests, create tickets, and approve
 * or reject devices. Each action calls the client and writes the outcome into the state kept per
 * store, from which the components draw. Failures end here as error texts or notifications, except
 * in background looks and automatic withdrawals, which stay silent. `refreshCount` orders the list
 * reads, so that an older answer can't replace a newer one.
 */
import { type DeviceRequest, isInactiveApprovedDevice } from "../../core/rules/deviceRequests";
import type { ShowNotification } from "../../ui/feedback/notification";
import { createQrCodeSvgDataUrl } from "../../ui/qrCode/createQrCodeSvgDataUrl";
import { type DeviceAccess, getDeviceAccess } from "./deviceAccessState";

/** The store and the current profile. The cloud decides by the profile what is allowed. */
interface Administrator {
  storeId: string;
  adminProfileId: string;
}

type DeviceAnswer = Administrator & { requestId: string };

interface Expiring {
  /**
   * When missing, the screen shows a general phrase in place of a time.
   */
  expiresAt?: string;
  /** How often it can be used. When missing, once. */
  maxUses?: number;
}

/** The functions of the cloud that this screen uses. */
export interface DeviceAccessClient {
  createAccessCode(administrator: Administrator): Promise<Expiring & { code?: string }>;
  createQrSession(administrator: Administrator): Promise<Expiring & { qrPayload?: string }>;
  listDeviceRequests(administrator: Administrator): Promise<{ requests?: DeviceRequest[] }>;
  approveDevice(answer: DeviceAnswer): Promise<unknown>;
  /** Refuses a device that asks for access, or withdraws the access of one that has it. */
  rejectDevice(answer: DeviceAnswer): Promise<unknown>;
}

export interface DeviceAccessServices extends Administrator {
  client: DeviceAccessClient;
  showNotification: ShowNotification;
}

/**
 * Holds no state of its own, so the panel can create the actions anew at each render. Actions from
 * different renders still work on the same store state.
 */
export function createDeviceAccessActions(services: DeviceAccessServices) {
  const { storeId, adminProfileId, client, showNotification } = services;
  const administrator: Administrator = { storeId, adminProfileId };
  const { getState, setState } = getDeviceAccess(storeId);

  const refreshProfileDeviceRequests = async () => {
    // Numbers this refresh. If refresh 5 is still waiting when refresh 6 starts, the answer to 5
    // finds 6 in the state and is dropped. The loading flag then stays on until 6 is done.
    const refresh = getState().refreshCount + 1;
    setState({ refreshCount: refresh, requestsLoading: true, requestsError: "" });
    // Ignores a list that is older than the latest request, since it could contain a device that was removed meanwhile.
    const finish = (result: Partial<DeviceAccess>) => {
      if (getState().refreshCount === refresh) setState({ ...result, requestsLoading: false });
    };
    try {
      const { requests = [] } = await client.listDeviceRequests(administrator);
      // Awaited before the list is shown, so devices that are just being withdrawn don't appear
      // for a moment.
      const withdrawn = await withdrawInactiveDevices(requests);
      // Compares the objects themselves, which works because `withdrawn` holds elements of this
      // same array.
      finish({ requests: requests.filter((request) => !withdrawn.includes(request)) });
      if (withdrawn.length) showNotification(`${withdrawn.length} acceso(s) sin Google inactivos fueron retirados`);
    } catch (error) {
      // Empties the list as well, so no outdated devices remain beside the error.
      finish({ requests: [], requestsError: readMessage(error) || "No se pudieron actualizar las solicitudes." });
    }
  };

  /** Reads the list for somebody who waits for a device, without a busy button. A failure changes nothing. */
  const lookForDeviceRequests = async () => {
    // Remembers the count without raising it, so any refresh that starts during this look takes
    // precedence.
    const { refreshCount, requestsLoading } = getState();
    if (requestsLoading) return;
    try {
      const { requests = [] } = await client.listDeviceRequests(administrator);
      if (getState().refreshCount === refreshCount) setState({ requests, requestsError: "" });
    } catch {}
  };

  /**
   * Withdraws the access of inactive devices one after the other. After a failure the device stays in the list, and the
   * next refresh tries again.
   */
  const withdrawInactiveDevices = async (requests: DeviceRequest[]) => {
    const withdrawn: DeviceRequest[] = [];
    for (const request of requests.filter((request) => isInactiveApprovedDevice(request))) {
      try {
        await client.rejectDevice({ ...administrator, requestId: request.requestId });
        withdrawn.push(request);
      } catch {}
    }
    return withdrawn;
  };

  const createProfileAccessCode = async () => {
    // Removes the old code first. If the creation fails, no earlier code is left beside the error.
    setState({ codeLoading: true, codeError: "", accessCode: "" });
    try {
      const { code = "", expiresAt = "", maxUses = 1 } = await client.createAccessCode(administrator);
      setState({ accessCode: code, accessCodeExpiresAt: expiresAt, accessCodeMaxUses: maxUses });
      // Not awaited, so the code appears without waiting for the list. The refresh handles its own
      // failures.
      void refreshProfileDeviceRequests();
      showNotification("Codigo temporal generado");
    } catch (error) {
      const message = readMessage(error);
      setState({ codeError: message || "No se pudo generar el codigo temporal." });
      showNotification(message || "No se pudo generar el codigo temporal", "error");
    } finally {
      setState({ codeLoading: false });
    }
  };

  const createProfileQrSession = async () => {
    setState({ qrLoading: true, qrError: "", qrImage: "" });
    try {
      const { qrPayload = "", expiresAt = "", maxUses = 1 } = await client.createQrSession(administrator);
      // Thrown to reach the `catch` below, which shows this text like a message from the cloud.
      if (!qrPayload.trim()) throw new Error("No se pudo crear el contenido del QR.");
      const qrImage = createQrCodeSvgDataUrl(qrPayload.trim());
      setState({ qrImage, qrExpiresAt: expiresAt, qrMaxUses: maxUses });
      showNotification("QR temporal generado");
    } catch (error) {
      const message = readMessage(error);
      setState({ qrError: message || "No se pudo generar el QR temporal." });
      showNotification(message || "No se pudo generar el QR temporal", "error");
    } finally {
      setState({ qrLoading: false });
    }
  };

  const answerRequest = async (
    requestId: string,
    { send, done, failed }: { send: DeviceAccessClient["approveDevice"]; done: string; failed: string },
  ) => {
    // Ignores a second press for the same device. Different devices can be answered at the same
    // time.
    if (getState().answeringRequestIds.includes(requestId)) return;
    // Works from the current ids, so parallel answers don't overwrite each other: with "r1" and
    // "r2" under way, finishing "r1" leaves "r2".
    setState(({ answeringRequestIds: ids }) => ({ answeringRequestIds: [...ids, requestId] }));
    try {
      await send({ ...administrator, requestId });
      // Keeps the row busy until the new list is there. A failed refresh doesn't throw, so the
      // answer still counts as done.
      await refreshProfileDeviceRequests();
      showNotification(done);
    } catch (error) {
      showNotification(readMessage(error) || failed, "error");
    } finally {
      setState(({ answeringRequestIds: ids }) => ({ answeringRequestIds: ids.filter((id) => id !== requestId) }));
    }
  };

  return {
    refreshProfileDeviceRequests,
    lookForDeviceRequests,
    createProfileAccessCode,
    createProfileQrSession,
    // The method is passed on without its client, so a client's methods must not depend on `this`.
    approveProfileDevice: (requestId: string) =>
      answerRequest(requestId, {
        send: client.approveDevice,
        done: "Dispositivo aprobado",
        failed: "No se pudo aprobar el dispositivo",
      }),
    // Serves both the rejection of a pending device and the withdrawal of an approved one, hence
    // the same notification for both.
    rejectProfileDevice: (requestId: string) =>
      answerRequest(requestId, {
        send: client.rejectDevice,
        done: "Dispositivo bloqueado",
        failed: "No se pudo rechazar el dispositivo",
      }),
  };
}

/**
 * Returns an empty text for anything that isn't an `Error`, so that callers fall back to their own
 * message with `||`.
 */
function readMessage(error: unknown): string {
  return error instanceof Error ? error.message : "";
}
