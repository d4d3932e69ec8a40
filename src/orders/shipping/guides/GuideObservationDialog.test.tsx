/*
 * Checks when the dialog before a guide tells people to note its cost in Finanzas. The order dates
 * from just before the year whose books are closed ended, and the rows vary how it is paid and
 * whether the shop pays for guides. The hint is expected for just one combination: already paid,
 * and guides paid by the shop.
 */
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { openTestDesk } from "../testing/shippingDesk";
import { GuideObservationDialog } from "./GuideObservationDialog";

vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();

test.each([
  { what: "paid in the closed year", paymentMethod: "Nequi", paysForGuides: true, isTold: true },
  { what: "still to be paid at the door", paymentMethod: "Contra entrega", paysForGuides: true, isTold: false },
  { what: "paid, and 99Envios deducts the guide", paymentMethod: "Nequi", paysForGuides: false, isTold: false },
])("in January, for what was $what, somebody hears that the guide has to be noted: $isTold", ({ isTold, ...row }) => {
  const { paymentMethod, paysForGuides } = row;
  const { desk } = openTestDesk({ settings: { financesClosedAt: "2027-01-02T15:00:00.000Z", paysForGuides } });
  const order = { id: "o1", paymentMethod, total: 90_000, createdAt: "2026-12-30T15:00:00.000Z" };
  // The dialog draws nothing without a pending request, so one is put straight into the desk's
  // state.
  desk.state.setState({ pendingRequest: { source: "order", order, form: {} as never, quoteSnapshot: {} } });
  show(<GuideObservationDialog desk={desk} />);
  expect(document.body.textContent?.includes("anota en Finanzas lo que cueste la guía")).toBe(isTold);
});
