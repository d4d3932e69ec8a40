import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { openTestDesk } from "../testing/shippingDesk";
import { GuideObservationDialog } from "./GuideObservationDialog";

vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();

test.each([
  { what: "paid in the closed year", paymentMethod: "Nequi", isTold: true },
  { what: "still to be paid at the door", paymentMethod: "Contra entrega", isTold: false },
])("whoever sends in January what was $what hears whether its guide counts: $isTold", ({ paymentMethod, isTold }) => {
  const { desk } = openTestDesk({ settings: { financesClosedAt: "2027-01-02T15:00:00.000Z" } });
  const order = { id: "o1", paymentMethod, total: 90_000, createdAt: "2026-12-30T15:00:00.000Z" };
  desk.state.setState({ pendingRequest: { source: "order", order, form: {} as never, quoteSnapshot: {} } });
  show(<GuideObservationDialog desk={desk} />);
  expect(document.body.textContent?.includes("anota en Finanzas lo que cueste la guía")).toBe(isTold);
});
