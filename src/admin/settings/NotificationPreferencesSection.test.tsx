import { expect, test, vi } from "vitest";
import NotificationPreferencesSection from "./NotificationPreferencesSection";
import { prepareSettingsPage } from "./testing/settingsPage";

vi.mock("../../integrations/whatsapp/WhatsappNotificationsPanel", () => ({ WhatsappNotificationsPanel: () => null }));

const page = prepareSettingsPage(NotificationPreferencesSection);

const IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 17_5) Safari/604.1";
const STEP = "pulsa Activar notificaciones dentro de la app instalada";
const REFUSAL = "Este navegador no soporta notificaciones";

test.each([
  { device: "in an iPhone's browser", userAgent: IPHONE, isInstalled: false, told: STEP, untold: REFUSAL },
  { device: "on an old iPhone's home screen", userAgent: IPHONE, isInstalled: true, told: REFUSAL, untold: STEP },
  { device: "in another browser", userAgent: "Mozilla/5.0 (Linux)", isInstalled: false, told: REFUSAL, untold: STEP },
])("who has no notices $device reads “$told”", ({ userAgent, isInstalled, told, untold }) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  vi.stubGlobal("matchMedia", () => ({ matches: isInstalled }));
  page.open({}, { deviceNotices: {} });
  expect(document.body.textContent).toContain(told);
  expect(document.body.textContent).not.toContain(untold);
});
