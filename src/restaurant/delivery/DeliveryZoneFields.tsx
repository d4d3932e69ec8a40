/*
 * Edits one delivery zone: its name, its rule, its centre, its radius and its surcharge. The zone
 * belongs to the caller; each field reports just what it changes as a patch, and the new zone
 * comes back through the props. The centre is never typed as coordinates: `PlusCodeField` takes a
 * Plus Code and derives the point from it, so both go out in one patch and can't drift apart.
 */
import { CircleHelp, Trash2 } from "lucide-react";
import { useState } from "react";
import { ChoiceSetting } from "../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { RowButton } from "../../ui/controls/RowButton";
import { TypedTextField } from "../../ui/controls/TypedTextField";
import { useTypedText } from "../../ui/controls/useTypedText";
import type { DeliveryZone } from "../settings/deliveryPricing";
import type { GeoPoint } from "../settings/location";
import { PlusCodeHelp } from "./PlusCodeHelp";
import { encodePlusCode, type PlusCodeResolution, resolvePlusCode } from "./plusCodes";
import { normalizePlusCodeText } from "./plusCodeText";

interface ZoneProps {
  zone: DeliveryZone;
  /** The zone's number, from 1. */
  position: number;
  /** Where the restaurant is. A short code is looked for around it. */
  restaurant: GeoPoint;
  /**
   * Gets the changed fields only; the caller puts them together with the rest of the zone.
   */
  onChange: (patch: Partial<DeliveryZone>) => void;
}

/** A circle on the map where the restaurant doesn't deliver, or asks for more. */
export function DeliveryZoneFields({ onRemove, ...props }: ZoneProps & { onRemove: () => void }) {
  // `onRemove` is split off so that the remaining props can go to `PlusCodeField` as they are. An
  // emptied name becomes the zone's number, such as "Zona 3". Choosing "No entregar" patches only
  // the type, so the surcharge keeps its amount, disabled, for when the rule is changed back.
  const { zone, position, onChange } = props;
  return (
    <fieldset className="flex flex-col gap-3 border-line border-t pt-3">
      <legend className="sr-only">{zone.label}</legend>
      <div className="quorvi-field-row grid grid-cols-[1fr_auto] gap-3">
        <TypedTextField
          label="Nombre"
          maxLength={80}
          value={zone.label}
          read={(typed) => typed.trim() || `Zona ${position}`}
          onChange={(label) => onChange({ label })}
        />
        <RowButton icon={Trash2} name={`Eliminar zona ${position}`} onClick={onRemove} />
      </div>
      <ChoiceSetting
        label="Regla"
        value={zone.type}
        options={[
          { value: "surcharge", label: "Recargo" },
          { value: "excluded", label: "No entregar" },
        ]}
        onChange={(type) => onChange({ type })}
      />
      <PlusCodeField {...props} />
      <div className="quorvi-field-row grid grid-cols-2 gap-3">
        <BoundedNumberField
          label="Radio (km)"
          min={0.05}
          max={30}
          decimals={2}
          value={zone.radiusKm}
          onChange={(radiusKm) => onChange({ radiusKm })}
        />
        <BoundedNumberField
          isMoney
          label="Recargo"
          min={0}
          max={1_000_000}
          disabled={zone.type === "excluded"}
          value={zone.surcharge}
          onChange={(surcharge) => onChange({ surcharge })}
        />
      </div>
    </fieldset>
  );
}

/**
 * A reason without a text here shows no error under the field.
 */
const FAULTS: Partial<Record<PlusCodeResolution["reason"], string>> = {
  reference_required: "Configura primero la ubicación del restaurante para usar un código corto.",
  invalid: "El Plus Code no tiene un formato válido.",
  required: "Sin Plus Code esta zona no se aplica ni se guarda.",
};

/**
 * The centre of a code that leads nowhere. It takes the place of the old point, which would
 * otherwise stay behind a code that no longer means it.
 */
const NOWHERE: GeoPoint = { latitude: null, longitude: null };

/**
 * The field's id uses the position, counted from 0, for a zone that has no id: the first one ends
 * in "-0".
 */
function PlusCodeField({ zone, position, restaurant, onChange }: ZoneProps) {
  const [isHelpOpen, setIsHelpOpen] = useState(false);
  // A zone with a centre but no stored code shows the code worked out from that centre.
  const code = zone.plusCode || encodePlusCode(zone.center);
  const { typed, type, leave } = useTypedText({
    value: code,
    read: normalizePlusCodeText,
    onChange: (plusCode) => onChange({ plusCode, center: resolvePlusCode(plusCode, restaurant).center ?? NOWHERE }),
  });
  // Resolved again on each render, around the restaurant's present place, so the hint and the
  // error also follow when that place changes, with nothing typed.
  const { valid, reason, plusCode, center } = resolvePlusCode(code, restaurant);
  return (
    <div className="grid grid-cols-[1fr_auto] items-start gap-x-1">
      <QuorviTextField
        id={`restaurant-zone-plus-code-${zone.id || position - 1}`}
        label="Plus Code de Google Maps"
        placeholder="Ej. 67P4C2X2+X2"
        maxLength={80}
        autoCapitalize="characters"
        autoCorrect="off"
        spellCheck={false}
        inputClassName="uppercase placeholder:normal-case"
        hint={valid && "Ubicación lista para aplicar el radio."}
        error={FAULTS[reason]}
        value={typed ?? code}
        onChange={({ target }) => type(target.value)}
        onBlur={() => {
          // Once the field is left, a code that resolves is stored in its resolved form together
          // with its point. One that is already in that form sends no patch here, and one without
          // a centre stays as it was written, with its error.
          leave();
          // A short code means another place once the restaurant moves.
          if (center && plusCode !== code) onChange({ plusCode, center });
        }}
      />
      <div className="pt-6.5">
        <RowButton
          icon={CircleHelp}
          name="Qué es un Plus Code y cómo obtenerlo"
          title="Ayuda sobre Plus Codes"
          onClick={() => setIsHelpOpen(true)}
        />
      </div>
      {isHelpOpen && <PlusCodeHelp onClose={() => setIsHelpOpen(false)} />}
    </div>
  );
}
