/*
 * Edits the address, name and coordinates of the place where deliveries start. Coordinates arrive
 * in three ways: from the device's GPS, typed one by one, or pasted as a pair into either field.
 * All of them end in the same change function, which merges a patch into the stored location. What
 * is shown as a coordinate has passed the normalizer, so an unusable stored value appears as
 * pending.
 */
import { LocateFixed } from "lucide-react";
import { useState } from "react";
import { PositionError, readDevicePosition } from "../../../core/native/devicePosition";
import { toFields } from "../../../core/rules/cloudValues";
import { roundTo } from "../../../core/rules/rounding";
import { toText } from "../../../core/rules/text";
import { FieldGrid, SettingsBlock } from "../../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { useTypedText } from "../../../ui/controls/useTypedText";
import type { RestaurantTaskProps } from "../hub/restaurantHub";
import { buildRestaurantMapsUrl, normalizeRestaurantLocation, readCoordinate } from "../location";

/** Where deliveries leave from, and where guests find the restaurant. */
export function DeliveryLocationTask({ hub }: RestaurantTaskProps) {
  // The text fields show this raw form. The normalized one is trimmed, so a space typed at the end
  // of a word would vanish at once.
  const stored = toFields(hub.restaurant.location);
  const { latitude, longitude } = normalizeRestaurantLocation(stored);
  const mapsUrl = buildRestaurantMapsUrl(stored);
  // Merges into the location that the updater hands over, not the one from this render. A GPS
  // reading takes time, and an address typed meanwhile would otherwise be overwritten.
  const change = (patch: object) =>
    hub.updateRestaurant(({ location }) => ({ location: { ...toFields(location), ...patch } }));
  const { isLocating, locate } = useLocating(hub, change);
  return (
    <SettingsBlock
      title="Ubicación exacta del restaurante"
      text="GPS y nomenclatura son obligatorios para cotizar domicilios."
    >
      <QuorviSecondaryButton icon={LocateFixed} loading={isLocating} onClick={locate} className="self-start">
        {isLocating ? "Ubicando…" : "Usar GPS"}
      </QuorviSecondaryButton>
      <QuorviTextField
        label="Dirección / nomenclatura"
        placeholder="Ej. Carrera 10 # 20-30, Local 2"
        autoComplete="street-address"
        maxLength={240}
        value={toText(stored.address)}
        onChange={({ target }) => change({ address: target.value })}
      />
      <QuorviTextField
        label="Nombre del lugar"
        placeholder="Ej. Quorvi Burger Centro"
        maxLength={120}
        value={toText(stored.placeName)}
        onChange={({ target }) => change({ placeName: target.value })}
      />
      <FieldGrid>
        <CoordinateField
          label="Latitud corregible"
          limit={90}
          value={latitude}
          onChange={(corrected) => change({ latitude: corrected })}
          onPastePlace={change}
        />
        <CoordinateField
          label="Longitud corregible"
          limit={180}
          value={longitude}
          onChange={(corrected) => change({ longitude: corrected })}
          onPastePlace={change}
        />
      </FieldGrid>
      <p className="flex flex-wrap items-center gap-x-4 rounded-control bg-surface-2 px-3 py-2 text-small tabular-nums">
        <span>Latitud: {describeCoordinate(latitude)}</span>
        <span>Longitud: {describeCoordinate(longitude)}</span>
        {mapsUrl && (
          <a
            href={mapsUrl}
            target="_blank"
            rel="noopener noreferrer"
            className="inline-flex min-h-11 items-center font-semibold underline underline-offset-4"
          >
            Comprobar pin en mapa
          </a>
        )}
      </p>
    </SettingsBlock>
  );
}

/**
 * Seven decimals match the precision to which coordinates are rounded, so the summary hides no
 * digit.
 */
const degreeStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 7 });
const describeCoordinate = (degrees: number | null) => (degrees === null ? "Pendiente" : degreeStyle.format(degrees));

/**
 * Reads the device's position on request and stores both coordinates in one change, so that a new
 * latitude isn't paired with an old longitude.
 */
function useLocating({ showNotification }: RestaurantTaskProps["hub"], change: (patch: object) => void) {
  const [isLocating, setIsLocating] = useState(false);
  const locate = async () => {
    setIsLocating(true);
    try {
      const { latitude, longitude } = await readDevicePosition();
      change({ latitude: roundTo(latitude, 7), longitude: roundTo(longitude, 7) });
      showNotification("Ubicación capturada. Completa la nomenclatura y guarda los cambios.", "success");
    } catch (failure) {
      // A device that can't locate at all gets its own message. Other failures point to the
      // browser's permission, which the user can change.
      const isUnsupported = failure instanceof PositionError && failure.reason === "unsupported";
      const text = isUnsupported
        ? "Este dispositivo no permite obtener la ubicación."
        : "No fue posible obtener la ubicación. Revisa el permiso del navegador.";
      showNotification(text, "error");
    }
    // Reached after success and failure alike, because the catch block doesn't throw again.
    // Without it the button would keep loading.
    setIsLocating(false);
  };
  return { isLocating, locate };
}

interface CoordinateFieldProps {
  label: string;
  /** The limit in degrees, on both sides of zero. */
  limit: number;
  value: number | null;
  /**
   * Gives an empty string when the field holds no usable number, which the location normalizer
   * reads as no coordinate.
   */
  onChange: (value: number | "") => void;
  /** Maps give both coordinates at once. */
  onPastePlace: (place: { latitude: number; longitude: number }) => void;
}

/** "4.63861, -74.07421", as maps copy it. */
function readPlace(text: string) {
  // Both numbers need a decimal point, so a single coordinate with a decimal comma, such as
  // "4,63", is not mistaken for a pair. Without a match both parts are undefined.
  const [, first, second] = /^\s*(-?\d+\.\d+)\s*,\s*(-?\d+\.\d+)\s*$/.exec(text) ?? [];
  // Latitude comes first and is held to 90 degrees, longitude to 180. "4.5, 190.5" is therefore no
  // place, although its form is right.
  const [latitude, longitude] = [readCoordinate(first, 90), readCoordinate(second, 180)];
  return latitude === null || longitude === null ? undefined : { latitude, longitude };
}

/**
 * A field for one coordinate. Empty, it gives none, and neither does a value beyond the limits, which stays there to be
 * corrected.
 */
function CoordinateField({ label, limit, value, onChange, onPastePlace }: CoordinateFieldProps) {
  // Turns null into an empty string, so clearing the field clears the stored coordinate. Zero is
  // kept, as it is a valid one.
  const read = (text: string) => readCoordinate(text, limit) ?? "";
  const { typed, type, leave } = useTypedText({ value: value ?? "", read, onChange });
  // With nothing typed the number is NaN, the comparison is false and no error shows. With "95" in
  // the latitude field it is true, and leaving the field then skips leave, so the text remains
  // beside its error.
  const isBeyond = Math.abs(Number(typed)) > limit;
  return (
    <QuorviNumberField
      label={label}
      allowDecimal
      allowNegative
      // The keys for numbers have no minus on some phones.
      inputMode="text"
      error={isBeyond && `De -${limit} a ${limit}`}
      value={typed ?? value ?? ""}
      onChange={({ target }) => type(target.value)}
      onBlur={() => isBeyond || leave()}
      onPaste={(event) => {
        const place = readPlace(event.clipboardData.getData("text"));
        // Other text is pasted in the usual way, and a single coordinate lands in this field
        // alone.
        if (!place) return;
        // Without this the whole pair would also be inserted into the one field.
        event.preventDefault();
        // Typed text is shown ahead of the stored value, so the field is left before the new place
        // is handed on.
        leave();
        onPastePlace(place);
      }}
    />
  );
}
