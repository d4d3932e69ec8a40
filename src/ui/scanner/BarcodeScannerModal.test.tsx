/*
 * Runs the scanner dialog against a simulated camera and barcode detector, on fake timers. The
 * tests put a code in view through the shared `camera` object, let time pass with `pass`, and look
 * at what `onScan` received and how many camera streams are running. `beforeEach` resets that
 * object and starts with the camera permission already remembered, so a test about permission
 * clears the storage before it opens the scanner.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { requestNativeCameraPermission } from "../../core/native/permissions";
import { click, find, findButton, insert, prepareTestPage } from "../controls/testing/testPage";
import { BarcodeScannerModal, type BarcodeScannerModalProps } from "./BarcodeScannerModal";

vi.mock("../../core/native/permissions");

const HELP = "Limpia la camara, mejora la iluminacion o acerca el código al recuadro.";
const FAILURE = "No se pudo iniciar la camara o cargar el lector. Revisa permisos e internet.";

const show = prepareTestPage();
/**
 * The stubs read this object at each call, so a test can change what the camera sees while the
 * scanner runs.
 */
const camera = { codeInView: "", running: 0, isOnDesktop: false };
const getUserMedia = vi.fn<(wish: MediaStreamConstraints) => Promise<unknown>>();

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.setItem("velm-camera-permission-ok", "1");
  // Changed in place, as the stubs hold on to this very object.
  Object.assign(camera, { codeInView: "", running: 0, isOnDesktop: false });
  // Goes up with each stream and down with each stopped track, so 0 at the end means that none was
  // left running.
  getUserMedia.mockReset().mockImplementation(async () => {
    camera.running++;
    return { active: true, getTracks: () => [{ stop: () => camera.running-- }] };
  });
  // Gives the same answer to whatever media query is asked.
  vi.stubGlobal("matchMedia", () => ({ matches: camera.isOnDesktop }));
  vi.stubGlobal(
    "BarcodeDetector",
    class {
      static getSupportedFormats = async () => ["qr_code", "ean_13"];
      detect = async () => (camera.codeInView ? [{ format: "qr_code", rawValue: camera.codeInView }] : []);
    },
  );
  // The one listed camera lets the test of the fallbacks see a wish by device id.
  Object.assign(navigator, {
    mediaDevices: { getUserMedia, enumerateDevices: async () => [{ kind: "videoinput", deviceId: "usb" }] },
  });
  vi.spyOn(HTMLMediaElement.prototype, "play").mockResolvedValue();
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(null);
});

/**
 * The async variant lets promises settle between timers, and `act` applies the React updates they
 * cause.
 */
const pass = (durationMs: number) => act(() => vi.advanceTimersByTimeAsync(durationMs));

async function open(props: Partial<BarcodeScannerModalProps> = {}) {
  const receive = vi.fn<(code: string) => void>();
  show(<BarcodeScannerModal onScan={receive} onClose={() => {}} {...props} />);
  // Lets the promises of starting the camera settle before a test goes on.
  await pass(0);
  return receive;
}

test("a code that stays in view counts again after 1.4 s, also beside another one", async () => {
  const receive = await open({ keepOpen: true });
  // The codes come 300 ms apart, so both return within 1.4 s of their first reading and don't
  // count again. The spaces around the first one are trimmed.
  for (const code of [" 7701 ", "7702", "7701", "7702"]) {
    camera.codeInView = code;
    await pass(300);
  }
  expect(receive.mock.calls).toEqual([["7701"], ["7702"]]);
  // 7702 stays in view from 900 to 2,600 ms. Accepted at about 300, it counts again at about
  // 1,700, and a third time would come only after 3,100.
  await pass(1_400);
  expect(receive.mock.calls).toEqual([["7701"], ["7702"], ["7702"]]);
});

test("the camera stops after the first code, and when the scanner closes", async () => {
  const receive = await open();
  expect(camera.running).toBe(1);
  camera.codeInView = "7701";
  // Long enough for a second reading, if the camera were still on.
  await pass(3_000);
  expect(receive).toHaveBeenCalledExactlyOnceWith("7701");
  expect(camera.running).toBe(0);

  await open({ keepOpen: true });
  expect(camera.running).toBe(1);
  // Takes the scanner off the page without calling its `onClose`.
  show(null);
  await pass(100);
  expect(camera.running).toBe(0);
});

test("on a phone, hold to scan reads one code a press; a computer needs none", async () => {
  const receive = await open({ keepOpen: true, holdToScan: true });
  camera.codeInView = "7701";
  await pass(500);
  expect(receive).not.toHaveBeenCalled();
  act(() => void find("video").dispatchEvent(new Event("pointerdown", { bubbles: true })));
  await pass(100);
  // The press is never released, and well over 1.4 s pass, but the code still counts once.
  await pass(3_000);
  expect(receive).toHaveBeenCalledOnce();

  show(null);
  camera.isOnDesktop = true;
  const receiveAtCounter = await open({ keepOpen: true, holdToScan: true });
  await pass(100);
  expect(receiveAtCounter).toHaveBeenCalledOnce();
});

test("help comes when nothing is read for 3 s, and goes with the next code", async () => {
  await open({ keepOpen: true });
  // 2,900 ms is just short of the 3 s, and the next 200 ms go past them.
  await pass(2_900);
  expect(document.body.textContent).not.toContain(HELP);
  await pass(200);
  expect(document.body.textContent).toContain(HELP);
  camera.codeInView = "7701";
  await pass(100);
  expect(document.body.textContent).not.toContain(HELP);
  expect(find("[aria-label='Código leído']")).toBeTruthy();
});

test("a failing handler is logged, and the next code is read", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const failure = new Error("no such product");
  // Only the first call throws, so the second code shows whether reading went on.
  const receive = vi.fn().mockImplementationOnce(() => {
    throw failure;
  });
  await open({ keepOpen: true, onScan: receive });
  camera.codeInView = "7701";
  await pass(100);
  expect(log).toHaveBeenCalledWith("Barcode handler failed:", failure);
  // Another code, as 7701 would still be within its 1.4 s.
  camera.codeInView = "7702";
  await pass(100);
  expect(receive).toHaveBeenLastCalledWith("7702");
});

test("every camera is tried before the scanner gives up, but a person who refuses is asked once", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // This error says that no camera fits the wish, so the scanner goes on to its next one.
  getUserMedia.mockRejectedValue(new DOMException("", "OverconstrainedError"));
  await open();
  expect(find("[role=alert]").textContent).toBe(FAILURE);
  const wishes = getUserMedia.mock.calls.map(([{ video }]) => video as MediaTrackConstraints);
  // The exact wish for each side comes before the loose one, the rear camera before the front one,
  // and the listed device last.
  expect(wishes.map(({ facingMode, deviceId }) => facingMode ?? deviceId)).toEqual([
    { exact: "environment" },
    "environment",
    { exact: "user" },
    "user",
    { exact: "usb" },
  ]);

  show(null);
  // A refusal holds for every camera, so a single request has to be enough.
  getUserMedia.mockClear().mockRejectedValue(new DOMException("", "NotAllowedError"));
  await open();
  expect(find("[role=alert]").textContent).toBe(FAILURE);
  expect(getUserMedia).toHaveBeenCalledOnce();
});

test("the camera waits for the person's permission, which is remembered", async () => {
  localStorage.clear();
  await open();
  // A request that fails is shown like a refusal. The second press gets a yes, so the button has
  // to work again after a failure.
  vi.mocked(requestNativeCameraPermission).mockRejectedValueOnce(new Error()).mockResolvedValue(true);
  click(findButton("Permitir y escanear"));
  await pass(0);
  expect(find("[role=alert]").textContent).toBe(
    "La camara no fue autorizada. Activa el permiso desde ajustes para escanear.",
  );
  // Without permission, the browser isn't asked for a stream either.
  expect(getUserMedia).not.toHaveBeenCalled();
  click(findButton("Permitir y escanear"));
  await pass(0);
  expect(camera.running).toBe(1);
  expect(localStorage.getItem("velm-camera-permission-ok")).toBe("1");
});

test("a code can be typed or chosen, even while the camera is paused", async () => {
  const products = Array.from({ length: 9 }, (_, index) => ({ code: `770${index}`, productName: `Café ${index}` }));
  const receive = await open({ paused: true, keepOpen: true, getManualSuggestions: (text) => (text ? products : []) });
  // Never among the received codes, which shows that the pause holds back the camera but not the
  // field.
  camera.codeInView = "9999";
  await pass(100);
  const field = find<HTMLInputElement>("input");
  insert(field, "  ABC-1 ");
  // Nine products match, but the list ends at eight.
  expect(document.querySelectorAll("li")).toHaveLength(8);
  click(findButton("Buscar codigo"));
  insert(field, "770");
  // The button's text is the name "Café 3" followed directly by the code "7703".
  click(findButton("Café 37703"));
  expect(receive.mock.calls).toEqual([["ABC-1"], ["7703"]]);
  expect(field.value).toBe("");
});

test("the scanner closes when people turn to another application, but not while they are asked for the camera", async () => {
  const close = vi.fn();
  // The window event on which the scanner lets go of the camera and closes.
  const leave = () => window.dispatchEvent(new Event("quorvi:release-transient-resources"));
  localStorage.clear();
  await open({ onClose: close });
  // The permission is still open here, and the question itself may take people out of the page, so
  // the dialog has to stay.
  leave();
  expect(close).not.toHaveBeenCalled();
  vi.mocked(requestNativeCameraPermission).mockResolvedValue(true);
  click(findButton("Permitir y escanear"));
  await pass(0);
  // Now that the permission is given, the same event closes the scanner.
  leave();
  expect(close).toHaveBeenCalledOnce();
});
