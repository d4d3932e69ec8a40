/*
 * Checks the delivery prices of a restaurant and returns an issue for each part that isn't valid,
 * or an empty list. `checkBlock` first makes sure that the block exists and is a record, then the
 * simple fields go through the table of rules, and bands and zones through their own functions.
 * Nothing is thrown or corrected, so one call reports problems from all three parts together.
 */
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import {
  PUBLIC_DELIVERY_BAND_FIELDS,
  PUBLIC_DELIVERY_PRICING_FIELDS,
  PUBLIC_DELIVERY_ZONE_FIELDS,
} from "../publicFields";
import {
  checkBlock,
  checkFields,
  type FieldRule,
  isBoolean,
  isListWithin,
  isNumberWithin,
  isOneOf,
  isPositive,
} from "./fieldRules";
import { buildIssue, hasOwnField, reportDisallowedFields, type SnapshotValidationIssue } from "./validationIssues";

/**
 * These fields are optional, but one that exists must be valid, so null is refused. The numbers
 * have no upper limit of their own, and 0 is accepted.
 */
const RULES: readonly FieldRule[] = [
  { fields: ["enabled"], accepts: isBoolean, message: "La activación del cotizador debe ser booleana." },
  {
    fields: ["travelMode"],
    accepts: isOneOf("DRIVE", "TWO_WHEELER"),
    message: "El vehículo de domicilio no es válido.",
  },
  {
    fields: [
      "routeFactor",
      "maxRadiusKm",
      "minimumOrder",
      "freeDeliveryThreshold",
      "estimatedMinutesMin",
      "estimatedMinutesMax",
      "rounding",
    ],
    accepts: isNumberWithin(0),
    message: "Parámetro numérico de domicilio no válido.",
  },
];

/** Checks what a restaurant charges for deliveries, by distance and by area. */
export function validateDeliveryPricing(restaurant: Fields, prefix: string): SnapshotValidationIssue[] {
  const block = {
    holder: restaurant,
    field: "deliveryPricing",
    prefix,
    notARecord: "La configuración pública de domicilio debe ser un objeto.",
    allowedFields: PUBLIC_DELIVERY_PRICING_FIELDS,
  };
  // `path` already ends with a dot, so the names are appended directly. Zones may be absent, while
  // absent bands are an issue.
  return checkBlock(block, (pricing, path) => [
    ...checkFields(pricing, RULES, path),
    ...validateBands(pricing.bands, `${path}bands`),
    ...(hasOwnField(pricing, "zones") ? validateZones(pricing.zones, `${path}zones`) : []),
  ]);
}

/**
 * Checks the distance bands. They are required even while deliveries aren't priced, because buyers' pages always read
 * them.
 */
function validateBands(bands: unknown, path: string): SnapshotValidationIssue[] {
  // A missing list, an empty one and one of 13 bands all end here with a single issue, and the
  // bands themselves aren't looked at.
  if (!isListWithin(1, 12)(bands)) return [buildIssue(path, "El domicilio requiere entre 1 y 12 franjas.")];
  return bands.flatMap((band, index) => {
    // A band must reach further than 0 km, but its fee may be 0: 3 km for 0 is valid, 0 km for 5
    // isn't. A missing fee is refused, because undefined isn't a number.
    const { upToKm, fee } = toFields(band);
    const isValid = isPositive(upToKm) && isNumberWithin(0)(fee);
    return [
      ...reportDisallowedFields(band, PUBLIC_DELIVERY_BAND_FIELDS, `${path}.${index}.`),
      ...(isValid ? [] : [buildIssue(`${path}.${index}`, "Franja de domicilio no válida.")]),
    ];
  });
}

/**
 * Unlike with the bands, a list that is too long is still checked zone by zone: 21 zones with one
 * bad centre give two issues. An empty list is valid.
 */
function validateZones(zones: unknown, path: string): SnapshotValidationIssue[] {
  const tooMany = buildIssue(path, "Las zonas públicas de domicilio no son válidas.");
  if (!Array.isArray(zones)) return [tooMany];
  return [
    ...(zones.length > 20 ? [tooMany] : []),
    ...zones.flatMap((zone, index) => [
      ...reportDisallowedFields(zone, PUBLIC_DELIVERY_ZONE_FIELDS, `${path}.${index}.`),
      ...(isZone(toFields(zone)) ? [] : [buildIssue(`${path}.${index}`, "Zona de domicilio no válida.")]),
    ]),
  ];
}

/**
 * All five values are required, so even an "excluded" zone needs a surcharge, which may be 0. The
 * radius must be above 0.
 */
function isZone({ center, type, radiusKm, surcharge }: Fields): boolean {
  const { latitude, longitude } = toFields(center);
  return (
    isNumberWithin(-90, 90)(latitude) &&
    isNumberWithin(-180, 180)(longitude) &&
    isOneOf("excluded", "surcharge")(type) &&
    isPositive(radiusKm) &&
    isNumberWithin(0)(surcharge)
  );
}
