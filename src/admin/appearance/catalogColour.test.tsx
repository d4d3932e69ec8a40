/*
 * Calls the offering function directly and watches the mocked services, so neither a dialog nor
 * the page that changes the colour is needed.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useColorOffer } from "./catalogColour";

const show = prepareTestPage();
const services = { setConfirmDialog: vi.fn(), showNotification: vi.fn(), onStoreSaved: vi.fn() };
/**
 * Set by each render of `Offer`, so that the tests can call the function outside the component.
 */
let offer: ReturnType<typeof useColorOffer>;

function Offer({ canEditSettings = true }: { canEditSettings?: boolean }) {
  offer = useColorOffer({ ...services, store: { id: "s1" }, canEditSettings });
  return null;
}

beforeEach(() => void vi.clearAllMocks());

test("the catalog is offered a new colour once, and never the one that it has", () => {
  show(<Offer />);
  // The same colour in other letters: both sides are normalized before they are compared, so
  // nothing is asked.
  offer("#0F766E", "#0f766e");
  offer("#7c2d12", "#0f766e");
  offer("#7c2d12", "#0f766e");
  expect(services.setConfirmDialog).toHaveBeenCalledOnce();
  // Only the latest offer is remembered. "#123" takes its place, and "#7c2d12" is then asked about
  // a second time: three dialogs in all.
  offer("#123", "#0f766e");
  offer("#7c2d12", "#0f766e");
  expect(services.setConfirmDialog).toHaveBeenCalledTimes(3);
});

test("whoever may not change the settings isn't asked", () => {
  show(<Offer canEditSettings={false} />);
  offer("#7c2d12", "#0f766e");
  expect(services.setConfirmDialog).not.toHaveBeenCalled();
});

test("without a network the catalog keeps its colour, and the person is told", async () => {
  vi.stubGlobal("navigator", { ...navigator, onLine: false });
  show(<Offer />);
  offer("#7c2d12", "#0f766e");
  expect(await services.setConfirmDialog.mock.lastCall?.[0].action()).toBe(false);
  expect(services.showNotification).toHaveBeenCalledWith("No se pudo aplicar el color al catalogo.", "error");
  expect(services.onStoreSaved).not.toHaveBeenCalled();
});
