import { expect, test, vi } from "vitest";

const sendEach = vi.fn();
vi.mock("firebase-admin/messaging", () => ({ getMessaging: () => ({ sendEach }) }));
const { sendPushes } = await import("./sendPushes");

test("of all that the push service says, one answer alone takes a device off the list", async () => {
  const report = vi.spyOn(console, "warn").mockReturnValue();
  const answers = {
    "": "sent",
    "messaging/registration-token-not-registered": "gone",
    // This device isn't gone: otherwise a project whose functions may not send would lose all its devices.
    "messaging/mismatched-credential": "refused",
    "messaging/invalid-argument": "refused",
    "messaging/server-unavailable": "unreachable",
    "messaging/message-rate-exceeded": "unreachable",
    "app/network-timeout": "unreachable",
  };
  const codes = Object.keys(answers);
  sendEach.mockResolvedValue({ responses: codes.map((code) => (code ? { error: { code } } : {})) });
  const message = {
    notification: { title: "Nuevo pedido", body: "Ábrelo" },
    data: { url: "/?open=orders", tag: "o1" },
  };
  expect(await sendPushes(codes, message)).toEqual(Object.values(answers));
  expect(sendEach.mock.lastCall?.[0][1]).toMatchObject({ ...message, token: codes[1] });
  report.mockRestore();
});
