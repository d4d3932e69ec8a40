/*
 * Lays out the part of the panel where the origin and the destination of a parcel are entered. It
 * keeps no state of its own: values are read from `form`, and edits leave through `onChange` as a
 * field name with its new value. The origin appears as a summary, with its editable fields below
 * it on demand, while the destination's fields are always rendered and are locked one by one.
 */
import type { RefObject } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import type { MunicipalityList } from "../../places/useMunicipalities";
import type { Envios99QuoteForm } from "../../quotes/quoteForm";
import { DestinationCityPicker, OriginCityPicker } from "../CityPicker";
import { OriginSummary } from "../OriginSummary";
import { PanelSection } from "../PanelParts";
import type { QuoteFormChange } from "../shippingPanelProps";

export interface RouteSectionProps {
  form: Envios99QuoteForm;
  onChange: QuoteFormChange;
  list: MunicipalityList;
  /**
   * Disables the clear button and both city pickers. The two address texts ignore it.
   */
  busy: boolean;
  /** True when the destination is the address of the order's customer. */
  isDestinationLocked: boolean;
  /** False when the customer's city has to be found by hand. */
  isDestinationCityLocked: boolean;
  /**
   * When it turns false, the origin's address and city fields are removed, but what was entered
   * stays in `form`.
   */
  isOriginOpen: boolean;
  /** Missing for people who may not change the origin. */
  onEditOrigin?: () => void;
  /**
   * Goes to the origin's city picker as `onEdit`. Typing in the origin's address calls only
   * `onChange`.
   */
  onOriginTyped: () => void;
  onDestinationTyped: () => void;
  /**
   * Without it, the button that clears the quote isn't rendered.
   */
  onClearQuote?: () => void;
  /** The field of the destination, for a parent that keeps it visible above the keyboard. */
  destination?: { box: RefObject<HTMLDivElement | null>; onFocus: () => void; onBlur: () => void };
}

const ADDRESS_EXAMPLE = "Calle, numero, barrio, referencia";

/**
 * The customer's address and city are locked apart. With `isDestinationLocked` true and
 * `isDestinationCityLocked` false, the address can't be edited, but a city can still be picked
 * unless `busy` is true.
 */
export function RouteSection({ form, onChange, list, busy, isDestinationLocked, ...props }: RouteSectionProps) {
  return (
    <PanelSection
      title="Origen y destino"
      action={
        props.onClearQuote && (
          <button
            type="button"
            disabled={busy}
            onClick={props.onClearQuote}
            className="-my-3 min-h-11 font-medium text-small underline underline-offset-2 disabled:text-muted"
          >
            Limpiar cotización
          </button>
        )
      }
    >
      <OriginSummary form={form} onEdit={props.onEditOrigin} />
      {props.isOriginOpen && (
        <div className="grid gap-3 sm:grid-cols-2">
          <QuorviTextField
            required
            label="Direccion completa bodega/devoluciones"
            placeholder={ADDRESS_EXAMPLE}
            value={form.origenAddress}
            onChange={({ target }) => onChange("origenAddress", target.value)}
          />
          <OriginCityPicker form={form} list={list} disabled={busy} onChange={onChange} onEdit={props.onOriginTyped} />
        </div>
      )}
      <div className="grid gap-3 sm:grid-cols-2">
        <DestinationCityPicker
          {...props.destination}
          form={form}
          list={list}
          disabled={busy || props.isDestinationCityLocked}
          onChange={onChange}
          onEdit={props.onDestinationTyped}
        />
        <QuorviTextField
          label="Direccion destino (opcional para cotizar)"
          placeholder={ADDRESS_EXAMPLE}
          disabled={isDestinationLocked}
          value={form.destinoAddress}
          onChange={({ target }) => onChange("destinoAddress", target.value)}
        />
      </div>
    </PanelSection>
  );
}
