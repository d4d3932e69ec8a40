import type { ComponentType, ReactNode } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { toAmount, toNumber } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, toText } from "../../core/rules/text";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { compareCustomer } from "../../customers/authorizations/customerChange";
import { describeSoldItem } from "../../goods/stock/productWeightPricing";
import { getSuggestedBase } from "../../pos/register/cashTurns";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import { AmountLine } from "../../ui/AmountLine";
import { formatDateFieldLabel } from "../../ui/controls/calendarDates";
import { getMissingCash, isAboutCredit } from "./requestSubject";

interface RequestDetailsProps {
  request: AuthorizationLog;
  /** The record that the request is about. */
  subject: StoreRow | undefined;
  restaurantMode: boolean;
}

/** Shows what an administrator needs to know to answer. It depends on the kind of request. */
export function RequestDetails(props: RequestDetailsProps) {
  const { type } = props.request;
  const Details = Object.hasOwn(DETAILS, type) ? DETAILS[type] : undefined;
  return Details && <Details {...props} />;
}

const DETAILS: Record<string, ComponentType<RequestDetailsProps>> = {
  cash_base_difference: BaseDifference,
  sale_adjustment: SaleAdjustment,
  sale_date_change: SaleDate,
  customer_update: CustomerComparison,
};

function BaseDifference({ request, subject }: RequestDetailsProps) {
  return (
    <Facts>
      <Fact label="Esperada">{formatMoney(getSuggestedBase(subject))}</Fact>
      <Fact label="Solicitada">{formatMoney(toAmount(request.requestedBase))}</Fact>
      <Fact label="Descuento">{formatMoney(getMissingCash(request, subject))}</Fact>
    </Facts>
  );
}

function SaleAdjustment({ request, subject, restaurantMode }: RequestDetailsProps) {
  const action = request.requestedAction === "delete" ? "Eliminar" : "Editar";
  const sale = restaurantMode ? "cobro" : "venta";
  const customer = subject && getOrderCustomerName(subject);
  return (
    <>
      <Facts>
        <Fact label="Accion solicitada">{`${action} ${isAboutCredit(request) ? "fiado" : sale}`}</Fact>
        {customer && <Fact label={restaurantMode ? "Comensal" : "Cliente"}>{customer}</Fact>}
        {subject && <Fact label="Total original">{formatMoney(toAmount(subject.total))}</Fact>}
      </Facts>
      <ul className="flex flex-col gap-1 text-small empty:hidden">
        {asArray(subject?.items)
          .map(toFields)
          .map((item, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a sale can have two equal lines, and the list doesn't change
            <li key={place}>
              <AmountLine label={describeSoldItem(item)}>
                {formatMoney(toNumber(item.price) * toNumber(item.quantity))}
              </AmountLine>
            </li>
          ))}
      </ul>
      {subject && !isAboutCredit(request) && request.requestedAction === "edit" && (
        <p className="text-muted text-small">
          {`Si se aprueba, quien la pidió podrá cambiar ${restaurantMode ? "este cobro" : "esta venta"} una vez, en los próximos siete días, desde su lista del día.`}
        </p>
      )}
    </>
  );
}

function SaleDate({ request, restaurantMode }: RequestDetailsProps) {
  return (
    <>
      <Facts>
        <Fact label="Fecha solicitada">{formatDateFieldLabel(request.requestedDate) || "Sin fecha"}</Fact>
      </Facts>
      <p className="text-muted text-small">
        {restaurantMode
          ? "Si se aprueba, Caja deberá volver a seleccionar esa fecha en la toma de pedido antes de registrar el cobro."
          : "Si se aprueba, el cajero debera volver a seleccionar esa fecha en el carrito para consumir la autorizacion."}
      </p>
    </>
  );
}

function CustomerComparison({ request, subject, restaurantMode }: RequestDetailsProps) {
  if (!subject) return null;
  return (
    <>
      <Facts>
        <Fact label={restaurantMode ? "Comensal" : "Cliente"}>{toText(subject.name) || "Sin registrar"}</Fact>
      </Facts>
      <table className="w-full table-fixed text-left text-small">
        <thead className="text-caption text-muted">
          <tr>
            <th scope="col" className="w-24 py-1 font-medium sm:w-1/4">
              <span className="sr-only">Dato</span>
            </th>
            <th scope="col" className="px-2 py-1 font-medium">
              Antes
            </th>
            <th scope="col" className="px-2 py-1 font-medium">
              Después
            </th>
          </tr>
        </thead>
        <tbody className="divide-y divide-line">
          {compareCustomer(subject, request).map(({ label, before, after }) => {
            const colours = before === after ? "text-muted" : "bg-warn-ground text-warn";
            return (
              <tr key={label} className={colours}>
                <th scope="row" className="py-1 font-normal">
                  {label}
                </th>
                <td className="wrap-break-word px-2 py-1">{before || "Sin registrar"}</td>
                <td className="wrap-break-word px-2 py-1">{after || "Sin registrar"}</td>
              </tr>
            );
          })}
        </tbody>
      </table>
    </>
  );
}

export function Facts({ children }: { children: ReactNode }) {
  return <dl className="flex flex-wrap gap-2">{children}</dl>;
}

export function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="min-w-24 flex-1 rounded-control bg-surface-2 px-3 py-2">
      <dt className="text-caption text-muted">{label}</dt>
      <dd className="wrap-break-word font-medium tabular-nums">{children}</dd>
    </div>
  );
}
