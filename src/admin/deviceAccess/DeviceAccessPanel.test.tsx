/*
 * Drives the whole panel through its buttons against a fake cloud and checks the visible sections,
 * the calls and the notifications. The fake cloud answers from the `requests` variable, so an
 * approval or a rejection shows up in the next list that the panel reads. `beforeEach` resets the
 * recorded data and the mocks, while the state of each store outlives a test, which is why `open`
 * takes a new store id unless it is given one.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DeviceRequest } from "../../core/rules/deviceRequests";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { DeviceAccessPanel } from "./DeviceAccessPanel";
import type { DeviceAccessClient } from "./deviceAccessActions";

const show = prepareTestPage();
const DAY_MS = 24 * 3_600_000;
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();

/**
 * Never reset between tests, since a repeated id would bring back the state of an earlier test.
 */
let storeCount = 0;
let requests: DeviceRequest[];
/**
 * Every notification as "type: text", where a missing type counts as success.
 */
let told: string[];
/**
 * Confirmations are only collected here. A test runs the action itself to play the administrator
 * who agrees.
 */
let asked: ConfirmRequest[];
/**
 * Mapped from the client's type, so a method added there must be mocked here too.
 */
let cloud: { [Method in keyof DeviceAccessClient]: ReturnType<typeof vi.fn<DeviceAccessClient[Method]>> };

beforeEach(() => {
  requests = [];
  told = [];
  asked = [];
  // Makes a mock that gives the answered request a new status. It replaces the array, and the list
  // mock reads the variable anew at each call.
  const settle = (status: DeviceRequest["status"]) => async (answer: { requestId: string }) => {
    requests = requests.map((request) => (request.requestId === answer.requestId ? { ...request, status } : request));
  };
  // The answers leave out the expiry and the number of uses, so the defaults apply unless a test
  // overrides them.
  cloud = {
    createAccessCode: vi.fn(async () => ({ code: "K7M2QX" })),
    createQrSession: vi.fn(async () => ({ qrPayload: " quorvi-profile-qr:abc " })),
    listDeviceRequests: vi.fn(async () => ({ requests })),
    approveDevice: vi.fn(settle("approved")),
    rejectDevice: vi.fn(settle("revoked")),
  };
});

/** Opens the panel. Each test uses its own store, because the state of each store is kept. */
async function open(storeId = `store-${++storeCount}`): Promise<void> {
  show(
    <DeviceAccessPanel
      store={{ id: storeId, name: "Café Alma" }}
      profileCount={2}
      adminProfileId="owner"
      client={cloud}
      showNotification={(message, type = "success") => told.push(`${type}: ${message}`)}
      setConfirmDialog={(request) => asked.push(request)}
    />,
  );
  // Lets the first refresh, which the panel starts in an effect, finish before the test goes on.
  await act(async () => {});
}

async function press(name: string): Promise<void> {
  click(findButton(name));
  await act(async () => {});
}

/**
 * The store that the latest `open` without an id created.
 */
const lastStoreId = () => `store-${storeCount}`;
/**
 * Matches the start of the label, so a title works with or without its count. Adding "(1)" also
 * checks the number of devices.
 */
const readSection = (title: string) => find(`section[aria-label^="${title}"]`).textContent;

test("a device that asks is accepted, and put out once the administrator confirms it", async () => {
  // Has no status, which counts as pending.
  requests = [
    { requestId: "r1", requesterName: "Laura Gómez", deviceLabel: "Chrome en Android", accessMethod: "code" },
  ];
  await open();
  expect(readSection("Dispositivos por aprobar (1)")).toContain("Laura GómezChrome en Android");

  await press("Aprobar a Laura Gómez");
  expect(cloud.approveDevice.mock.calls).toEqual([
    [{ storeId: lastStoreId(), adminProfileId: "owner", requestId: "r1" }],
  ]);
  // The approved device has left this list because the panel reads the list again after each
  // answer.
  expect(readSection("Dispositivos por aprobar")).toContain("Sin solicitudes de dispositivos.");
  expect(readSection("Dispositivos con accesos sin Google (1)")).toContain("Chrome en Android - Código temporal");

  await press("Sacar a Laura Gómez");
  // Pressing the button must only ask, not withdraw yet.
  expect(cloud.rejectDevice).not.toHaveBeenCalled();
  await act(async () => asked[0]?.action?.());
  // The status is now "revoked", which neither list shows.
  expect(readSection("Dispositivos con accesos sin Google")).toContain("Sin dispositivos con acceso sin Google.");
  expect(told).toEqual(["success: Dispositivo aprobado", "success: Dispositivo bloqueado"]);
});

test("each device shows which profile is open there, and for whom somebody typed wrong PINs", async () => {
  const lock = { openProfileName: "Caja 1", lockedProfileName: "Ana", lockedAt: daysAgo(1) };
  requests = [
    { requestId: "r1", requesterName: "Laura", status: "approved", ...lock },
    { requestId: "r2", requesterName: "Leo", status: "approved" },
  ];
  await open();
  const [first, second] = [...document.querySelectorAll("li")].map(({ textContent }) => textContent);
  expect(first).toMatch(/Perfil abierto: Caja 1.*Demasiadas claves equivocadas para Ana: /);
  expect(second).toContain("Ningún perfil abierto");
});

test("accesses that nobody used for 90 days are withdrawn, unless the cloud refuses", async () => {
  // Builds an approved device whose id is also its name, so the names on the screen tell which
  // requests are left.
  const approved = (requestId: string, times: Partial<DeviceRequest>): DeviceRequest => ({
    requestId,
    requesterName: requestId,
    status: "approved",
    ...times,
  });
  // The ages lie on both sides of the limit: 91 days is withdrawn, 89 days stays. A device without
  // any time stays too, and so does a pending one, however old.
  requests = [
    approved("Olvidado", { lastAccessAt: daysAgo(91) }),
    approved("Fallido", { lastAccessAt: daysAgo(91) }),
    approved("Reciente", { lastAccessAt: daysAgo(89) }),
    approved("Sin fecha", {}),
    { requestId: "Pendiente", requesterName: "Pendiente", status: "pending", requestedAt: daysAgo(200) },
  ];
  // Refuses just one of the two inactive devices, to show that one failure neither stops the other
  // withdrawal nor removes the device from the list.
  cloud.rejectDevice.mockImplementation(async ({ requestId }) => {
    if (requestId === "Fallido") throw new Error("Sin conexión");
  });
  await open();
  const names = [...document.querySelectorAll("li p:first-child")].map((name) => name.textContent);
  // Pending devices come first because their section precedes the approved one.
  expect(names).toEqual(["Pendiente", "Fallido", "Reciente", "Sin fecha"]);
  // Counts only "Olvidado", as the refused withdrawal isn't a success.
  expect(told.at(-1)).toBe("success: 1 acceso(s) sin Google inactivos fueron retirados");
});

test("a list that arrives late doesn't bring back who was put out since", async () => {
  await open();
  const device: DeviceRequest = { requestId: "r1", requesterName: "Laura", status: "pending" };
  let answerLate = (_: { requests: DeviceRequest[] }) => {};
  // Applies to the next list only and keeps it open until the test calls `answerLate`.
  cloud.listDeviceRequests.mockImplementationOnce(() => new Promise((resolve) => (answerLate = resolve)));
  await press("Actualizar");
  // Creating a code starts a second refresh, which gets the empty list at once. The first one is
  // now outdated.
  await press("Generar código temporal");
  await act(async () => answerLate({ requests: [device] }));
  expect(readSection("Dispositivos por aprobar")).toContain("Sin solicitudes de dispositivos.");
});

test("the device that the code was made for appears by itself, as long as the code can be used", async () => {
  // Fakes only the date and the interval, so promises and other timers run as usual.
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"] });
  // One minute, so the panel looks every 4 seconds up to the end of that minute.
  const expiresAt = new Date(Date.now() + 60_000).toISOString();
  cloud.createAccessCode.mockResolvedValue({ code: "K7M2QX", expiresAt });
  await open();
  await press("Generar código temporal");
  const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

  // Leaves the first look unanswered to check what the screen does in the meantime.
  let answer = (_: { requests: DeviceRequest[] }) => {};
  cloud.listDeviceRequests.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  // Ticks fall at 4 and 8 seconds. The first look is still open at the second tick, which
  // therefore doesn't start another.
  await wait(10_000);
  // A look in the background must not make the refresh button busy.
  expect(findButton("Actualizar").disabled).toBe(false);
  await act(async () => answer({ requests: [{ requestId: "r1", requesterName: "Laura Gómez" }] }));
  expect(readSection("Dispositivos por aprobar (1)")).toContain("Laura Gómez");

  cloud.listDeviceRequests.mockRejectedValue(new Error("Sin conexión"));
  await wait(10_000);
  // A failed look keeps the list and shows no error.
  expect(readSection("Dispositivos por aprobar (1)")).not.toContain("Sin conexión");
  // Now 80 seconds have passed, so the code has expired and the interval has ended. The next
  // minute must add no call.
  await wait(60_000);
  const { length } = cloud.listDeviceRequests.mock.calls;
  await wait(60_000);
  expect(cloud.listDeviceRequests).toHaveBeenCalledTimes(length);
  // Expiry ends the looking but doesn't remove the code.
  expect(find("output").textContent).toBe("K7M2QX");
  vi.useRealTimers();
});

test("a list that can't be read says why, and not that nobody has access", async () => {
  cloud.listDeviceRequests.mockRejectedValue(new Error("No se pudo conectar con la tienda."));
  await open();
  expect(readSection("Dispositivos por aprobar")).toContain("No se pudo conectar con la tienda.");
  // An empty list after an error would be a false statement about who has access.
  expect(document.body.textContent).not.toContain("Sin dispositivos con acceso sin Google.");
});

test("the code and the QR code are still there when the screen is opened again, and in no other store", async () => {
  await open();
  const storeId = lastStoreId();
  await press("Generar código temporal");
  await press("Generar QR");
  // Unmounts the panel, so whatever appears afterwards comes from the state kept for the store.
  show(null);
  await open(storeId);
  expect(find("output").textContent).toBe("K7M2QX");
  expect(readSection("Código temporal")).toContain("Vence: en 10 minutos · Usos máximos: 1");
  expect(find<HTMLImageElement>("img").src).toMatch(/^data:image\/svg/);
  expect(readSection("QR")).toContain("Vence: en pocos minutos · Uso máximo: 1");
  // Opens a new store, which must start without tickets.
  await open();
  expect(document.querySelector("output, img")).toBeNull();
});

// Three ways to fail: a payload that is blank after trimming, one too long for the QR code, and a
// refusal by the cloud. Each message must appear in the block and as a notification.
test.each([
  { answer: async () => ({ qrPayload: " " }), message: "No se pudo crear el contenido del QR." },
  { answer: async () => ({ qrPayload: "a".repeat(667) }), message: "El QR es demasiado largo para este flujo." },
  { answer: () => Promise.reject(new Error("Tu perfil no tiene permiso.")), message: "Tu perfil no tiene permiso." },
])("no QR code is shown when it fails: $message", async ({ answer, message }) => {
  cloud.createQrSession.mockImplementation(answer);
  await open();
  await press("Generar QR");
  expect(find("[role=alert]").textContent).toBe(message);
  expect(told).toEqual([`error: ${message}`]);
  expect(document.querySelector("img")).toBeNull();
});
