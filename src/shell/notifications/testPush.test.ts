/*
 * Runs the developer's test push against a faked cloud function and a faked device registration,
 * and judges each outcome by the banner that the person would read. The session and the notices
 * are the real stores, so every test starts by signing the developer in and resetting both fakes.
 * The modules under test are loaded with dynamic imports, after the fakes and the environment are
 * in place.
 */
import { beforeEach, expect, test, vi } from "vitest";

/**
 * Hoisted, since the mock factories are moved above the other code and would otherwise reach these
 * constants before they exist.
 */
const callFunction = vi.hoisted(() => vi.fn());
const registration = vi.hoisted(() => ({ enabled: true, tokenId: "app-shop-1" }));
vi.mock("../../core/backend/callableClientSettings", () => ({
  callableClientSettings: { functionsInstance: {}, callableFactory: () => callFunction },
}));
vi.mock("./deviceRegistration", () => ({ refreshPushRegistrationStatus: () => registration }));
vi.stubEnv("VITE_DEVELOPER_EMAILS", "dev@quorvi.test");
const { useNotices } = await import("../services/notices");
const { useSession } = await import("../state/session");
const { runDeveloperTestPush, useTestPush } = await import("./testPush");

const readBanner = () => useNotices.getState().notification;
const signIn = (email: string) =>
  useSession.setState({ authUser: { uid: "dev", email, displayName: null, isAnonymous: false } });

beforeEach(() => {
  callFunction.mockReset();
  registration.enabled = true;
  signIn("dev@quorvi.test");
});

test("only developers try a push, and only to a device that is registered", async () => {
  registration.enabled = false;
  await runDeveloperTestPush();
  expect(readBanner()?.msg).toBe("Registra este dispositivo antes de enviar una prueba push.");
  signIn("ana@quorvi.test");
  await runDeveloperTestPush();
  expect(readBanner()?.msg).toBe("La prueba push controlada solo esta disponible para developer autorizado.");
  expect(callFunction).not.toHaveBeenCalled();
});

// Each banner is only a part of the full text. An answer without any words falls back to its
// counts, with 0 for a missing successCount. "authorization: permission" fits two descriptions,
// and the one about the session has to win.
test.each<{ answer: object; banner: string }>([
  { answer: { ok: true }, banner: "Prueba push enviada a este dispositivo." },
  { answer: { reason: "no_tokens" }, banner: "la prueba push: No hay token activo para este usuario." },
  { answer: { tokenCount: 1, failureCount: 1 }, banner: "la prueba push: tokens: 1, enviados: 0, fallidos: 1" },
  { answer: { errors: [{ code: "messaging/invalid-registration-token" }] }, banner: "Token FCM invalido." },
  { answer: new Error("authorization: permission"), banner: "enviar prueba push: La funcion no recibio una sesion" },
  {
    answer: Object.assign(new Error("x"), { code: "functions/not-found" }),
    banner: "Build quorvi-local. Usa Actualizar",
  },
  { answer: Object.assign(new Error("internal"), { code: "x" }), banner: "Detalle: x | internal. Revisa logs" },
])("the answer $answer tells the developer: $banner", async ({ answer, banner }) => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  callFunction.mockImplementation(async (request) => {
    // Checked during the call, because the flag is false again once the run has ended.
    expect(useTestPush.getState().isRunning).toBe(true);
    expect(request).toMatchObject({ tokenId: "app-shop-1", deeplink: "/?open=admin" });
    if (answer instanceof Error) throw answer;
    return { data: answer };
  });
  await runDeveloperTestPush();
  expect(readBanner()?.msg).toContain(banner);
  expect(useTestPush.getState().isRunning).toBe(false);
});
