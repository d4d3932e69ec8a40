import { useState } from "react";
import { ApprovalHistory } from "../src/admin/approvals/ApprovalHistory";
import type { DayRange } from "../src/admin/approvals/approvalLists";
import { PendingApprovals } from "../src/admin/approvals/PendingApprovals";
import { findRefusal } from "../src/admin/approvals/requestSubject";
import type { RequestSubject } from "../src/admin/approvals/useRequestSubjects";
import type { StoreSettingsForm } from "../src/admin/settings/storeSettingsForm";
import type { AuthorizationLog } from "../src/customers/authorizations/authorizationLog";
import type { DiscountRequest } from "../src/pos/cart/discounts/discountRequest";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

const date = "2026-03-05T15:20:00.000Z";
const items = [
  { name: "Almojábana", quantity: 3, price: 2_500 },
  { name: "Café de origen molido, 500 g", quantity: 1, price: 32_000 },
];
const originalCustomer = { name: "Rosa", phone: "3001234567" };
const requestedCustomer = { ...originalCustomer, name: "Rosa Ruiz", email: "rosa.ruiz.de.la.torre@correo.test" };

const ask = (type: AuthorizationLog["type"], fields: Partial<AuthorizationLog> = {}): AuthorizationLog => ({
  id: type,
  storeId: "kit",
  type,
  status: "pending",
  date,
  profileId: "caja",
  profileName: "Caja 1",
  description: "",
  ...fields,
});
const authorizations = [
  ask("cash_base_difference", { expectedBase: 120_000, requestedBase: 100_000 }),
  ask("pin_reset", { description: "Solicitud para crear nuevo PIN del perfil Caja 1." }),
  ask("sale_adjustment", { requestedAction: "delete", description: "Se cobró dos veces" }),
  ask("sale_adjustment", { id: "gone", requestedAction: "edit" }),
  ask("sale_date_change", { requestedDate: "2026-03-02" }),
  ask("customer_update", { originalCustomer, requestedCustomer }),
];
const subjects = {
  cash_base_difference: { actualCash: 120_000 },
  sale_adjustment: { total: 39_500, items },
  customer_update: originalCustomer,
};
const known = {
  version: 1,
  subjects: new Map<string, RequestSubject>(
    Object.entries(subjects).map(([id, record]) => [id, { record: { id, ...record }, refusal: "" }]),
  ).set("gone", { record: undefined, refusal: findRefusal(ask("sale_adjustment"), undefined) }),
};
const discount = { id: "d", cashierName: "Caja 1", customerName: "", subtotal: 84_000, requestedDiscount: 12.5, date };
const answered = [
  ask("sale_cancellation", { status: "completed" }),
  ask("discount", { status: "approved", approvedBy: "Ana Torres", approvedAt: date }),
  ask("sale_date_change", { status: "rejected", rejectedBy: "Ana Torres", rejectedAt: date }),
];

const nobody = { discounts: [], authorizations: [] };
const WINDOWS = [
  { name: "Solicitudes", requests: { discounts: [discount as DiscountRequest], authorizations } },
  { name: "Sin solicitudes", requests: nobody },
  { name: "Historial", requests: undefined },
];

/** The requests that an administrator answers, and those already answered. */
export function Approvals() {
  const [open, setOpen] = useState<(typeof WINDOWS)[number]>();
  const [credentials, setCredentials] = useState<Record<string, string>>({});
  const [days, setDays] = useState<DayRange>({ from: "", to: "" });
  const frame = { settings: {} as StoreSettingsForm, restaurantMode: false, onClose: () => setOpen(undefined) };
  return (
    <Section title="Autorizaciones">
      <div className="flex flex-wrap gap-2">
        {WINDOWS.map((window) => (
          <QuorviSecondaryButton key={window.name} onClick={() => setOpen(window)}>
            {window.name}
          </QuorviSecondaryButton>
        ))}
      </div>
      {open?.requests && (
        <PendingApprovals
          {...frame}
          requests={open.requests}
          known={known}
          decisions={{ decideDiscountRequest: async () => true, decideAuthorization: async () => true }}
          mayDecideDiscounts
          mayManageProfiles
          describeRequester={() => ({ name: "", pinRefusal: "" })}
          credentials={credentials}
          onCredentialChange={(id, credential) => setCredentials({ ...credentials, [id]: credential })}
        />
      )}
      {open && !open.requests && (
        <ApprovalHistory
          {...frame}
          authorizationLogs={answered}
          days={days}
          onDaysChange={(change) => setDays({ ...days, ...change })}
        />
      )}
    </Section>
  );
}
