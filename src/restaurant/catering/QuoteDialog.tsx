/*
 * Lets a quote be filled in, estimates its price along the way and saves it. The form is taken
 * into local state when the dialog opens, each field patches that draft, and the estimate follows
 * the parts of it that bear on the price. Saving passes the draft and an action id to `catering`,
 * and the dialog closes only on a true answer, so a failed save loses nothing that was typed.
 */
import { useMemo, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { ChoiceSetting } from "../../store-settings/SettingsFields";
import { AmountLine } from "../../ui/AmountLine";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { QuorviDateTimeField, QuorviTextArea, QuorviTextField } from "../../ui/controls/QuorviFields";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import { listRoutableProducts } from "../kitchen/routeEdits";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import {
  CATERING_KIND_LABELS,
  CATERING_LIMITS,
  CATERING_SERVICE_MODE_LABELS,
  type CateringKind,
  type CateringServiceMode,
} from "./cateringEvent";
import { buildCateringActionId, type CateringQuote } from "./cateringQuote";
import { QuotedDishes } from "./QuotedDishes";
import { estimateQuote } from "./quotePrice";
import type { CateringEvents } from "./useCateringEvents";

interface QuoteDialogProps extends RestaurantTaskProps {
  catering: CateringEvents;
  /** The form as it opens. */
  form: CateringQuote;
  /**
   * Only turns on the warning that saving takes the event back to quoted; the fields behave the
   * same either way.
   */
  isConfirmed: boolean;
  onClose: () => void;
}

/**
 * Turns a record of labels into options in the record's own order: `{ a: "Uno" }` becomes `[{
 * value: "a", label: "Uno" }]`. `Object.entries` widens the keys to string, so the cast restores
 * the union that `ChoiceSetting` hands back to `change`.
 */
const listChoices = <Value extends string>(labels: Readonly<Record<Value, string>>) =>
  Object.entries<string>(labels).map(([value, label]) => ({ value: value as Value, label }));
const KINDS = listChoices<CateringKind>(CATERING_KIND_LABELS);
const SERVICE_MODES = listChoices<CateringServiceMode>(CATERING_SERVICE_MODE_LABELS);

/** What an event needs, and what that costs so far. The price that counts is the cloud's, once it is saved. */
export function QuoteDialog({ hub, catering, form, isConfirmed, onClose }: QuoteDialogProps) {
  // `form` is read on mount only. To start from another quote the dialog has to be mounted anew,
  // which happens when the section closes it and opens it again.
  const [quote, setQuote] = useState(form);
  // One id for as long as the dialog is open, built in the initializer so that a redraw makes no
  // other. A second try after a lost answer then goes out under the same id as the first; an id
  // made inside `save` would make it look like a different action.
  const [actionId] = useState(() => buildCateringActionId("quote"));
  // Besides saving work, this keeps the array the same between keystrokes. `QuotedDishes` builds
  // its lookup and options from it and would otherwise rebuild both on each change.
  const dishes = useMemo(() => listRoutableProducts(hub.products), [hub.products]);
  // Builds on the latest state and not on the rendered one, so two patches within one event both
  // take effect.
  const change = (patch: Partial<CateringQuote>) => setQuote((before) => ({ ...before, ...patch }));
  const save = async () => {
    if (await catering.save(quote, actionId)) onClose();
  };
  // A quote that has no id yet counts as new.
  const title = quote.id ? "Editar cotización" : "Nueva cotización";
  // Delivery needs an address, so the venue becomes required and browsers may fill it in. In the
  // other modes it is optional, and a venue already typed stays in the draft.
  const isBrought = quote.serviceMode === "delivery";
  const { items, serviceAt, serviceMode, guestCount } = quote;
  // Depends on the three priced fields and the hub's data, so typing a name or a note works out
  // nothing again. The number of guests only divides the result: 32.000 for 10 people shows 3.200
  // each, and its field asks for at least 1. With a total of zero the summary is left out.
  const total = useMemo(
    () => estimateQuote({ items, serviceAt, serviceMode }, { restaurant: hub.restaurant, inventory: hub.products }),
    [items, serviceAt, serviceMode, hub.restaurant, hub.products],
  );
  return (
    <SavingFormDialog
      title={title}
      submitLabel="Guardar cotización"
      canSubmit={dishes.length > 0}
      maxWidth="sm:max-w-2xl"
      backLayerId="restaurant:catering:quote"
      backLayerLabel={title}
      backLayerPriority={940}
      mobileFull
      allowTouchScroll
      summary={
        total > 0 && (
          <>
            <AmountLine label="Total de la cotización" className="font-semibold">
              {formatMoney(total)}
            </AmountLine>
            <AmountLine label="Por persona">{formatMoney(total / guestCount)}</AmountLine>
          </>
        )
      }
      save={save}
      onClose={onClose}
    >
      {isConfirmed && (
        <p className="rounded-control bg-warn-ground p-3 text-warn">
          Este evento ya está confirmado. Al guardar vuelve a «Cotizado», para que confirmes el cambio con el cliente.
        </p>
      )}
      <QuorviTextField
        id="restaurant-catering-event-name"
        label="Nombre del evento"
        placeholder="Ej. Almuerzo empresarial"
        required
        autoFocus
        maxLength={CATERING_LIMITS.eventName}
        value={quote.eventName}
        onChange={({ target }) => change({ eventName: target.value })}
      />
      <div className="quorvi-field-row grid gap-3 sm:grid-cols-2">
        <ChoiceSetting label="Tipo" options={KINDS} value={quote.kind} onChange={(kind) => change({ kind })} />
        <QuorviDateTimeField
          id="restaurant-catering-service-at"
          label="Fecha y hora del servicio"
          required
          value={quote.serviceAt}
          onChange={({ target }) => change({ serviceAt: target.value })}
        />
        <ChoiceSetting
          label="Modalidad"
          options={SERVICE_MODES}
          value={quote.serviceMode}
          onChange={(serviceMode) => change({ serviceMode })}
        />
        <QuorviTextField
          id="restaurant-catering-customer-name"
          label="Cliente o anfitrión"
          autoComplete="name"
          maxLength={CATERING_LIMITS.customerName}
          value={quote.customerName}
          onChange={({ target }) => change({ customerName: target.value })}
        />
        <QuorviTextField
          id="restaurant-catering-customer-phone"
          label="Teléfono de contacto"
          type="tel"
          autoComplete="tel"
          maxLength={CATERING_LIMITS.customerPhone}
          value={quote.customerPhone}
          onChange={({ target }) => change({ customerPhone: target.value })}
        />
        <BoundedNumberField
          label="Personas"
          min={1}
          max={CATERING_LIMITS.guests}
          value={quote.guestCount}
          onChange={(guestCount) => change({ guestCount })}
        />
      </div>
      <QuorviTextField
        id="restaurant-catering-venue"
        label={`Lugar o dirección${isBrought ? " (obligatorio)" : ""}`}
        autoComplete={isBrought ? "street-address" : "off"}
        required={isBrought}
        maxLength={CATERING_LIMITS.venue}
        value={quote.venue}
        onChange={({ target }) => change({ venue: target.value })}
      />
      <QuotedDishes dishes={dishes} items={quote.items} onChange={(items) => change({ items })} />
      <QuorviTextArea
        id="restaurant-catering-notes"
        label="Notas operativas"
        rows={3}
        maxLength={CATERING_LIMITS.notes}
        value={quote.notes}
        onChange={({ target }) => change({ notes: target.value })}
      />
      <p className="rounded-control bg-warn-ground p-3 text-small text-warn">
        Al guardar, Quorvi usa los precios vigentes para la fecha del servicio. No reserva ni descuenta existencias de
        insumos.
      </p>
    </SavingFormDialog>
  );
}
