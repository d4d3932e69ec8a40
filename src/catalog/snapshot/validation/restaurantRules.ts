/*
 * Checks the restaurant block of the settings and the blocks nested in it. validateRestaurant
 * opens the outer block with checkBlock, whose callback receives the record and the path prefix
 * for its fields, and the nested validators repeat that pattern one level deeper. Fields go
 * through tables of rules: checkFields where a field may be missing, checkRequiredFields where it
 * may not. Menu schedules are a list, so they are walked by index instead. All issues end up in
 * one flat list.
 */
import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import {
  PUBLIC_DAY_HOURS_FIELDS,
  PUBLIC_GUEST_FLOW_FIELDS,
  PUBLIC_LOCATION_FIELDS,
  PUBLIC_MENU_SCHEDULE_FIELDS,
  PUBLIC_ONLINE_ORDERING_FIELDS,
  PUBLIC_RESTAURANT_FIELDS,
  PUBLIC_WEEK_DAYS,
} from "../publicFields";
import { validateDeliveryPricing } from "./deliveryRules";
import {
  checkBlock,
  checkFields,
  checkRequiredFields,
  type FieldRule,
  isBoolean,
  isListWithin,
  isNumberWithin,
  isOneOf,
  isTextLike,
  isTextOfAtMost,
  isWholeNumberWithin,
} from "./fieldRules";
import { buildIssue, hasOwnField, reportDisallowedFields, type SnapshotValidationIssue } from "./validationIssues";

/**
 * These switches may be missing, but a value that is there must be a real boolean.
 */
const SWITCH_RULE: FieldRule = {
  fields: [
    "enabled",
    "transactionalOrderingReady",
    "authoritativeDeliveryQuotesReady",
    "selfOrderingEnabled",
    "deliveryOrderingEnabled",
    "manualRefreshOnly",
    "categoriesFirst",
  ],
  accepts: isBoolean,
  message: "La configuración de restaurante debe ser booleana.",
};

/** The block is only published for restaurants, so it must be enabled. */
const ENABLED_RULE: FieldRule = {
  fields: ["enabled"],
  accepts: isOneOf(true),
  message: "Un bloque público de restaurante debe estar activado explícitamente.",
};

/**
 * Typed as unknown so that includes accepts values whose type hasn't been checked yet.
 */
const SERVICE_MODES: readonly unknown[] = ["table", "pickup", "delivery"];

const SERVICE_MODES_RULE: FieldRule = {
  fields: ["supportedServiceModes"],
  // The list test must come first, because every can only be called on an array. An empty list
  // passes, and so does one that repeats a mode, such as table twice.
  accepts: (modes) => isListWithin(0, 3)(modes) && modes.every((mode) => SERVICE_MODES.includes(mode)),
  message: "Las modalidades públicas del restaurante no son válidas.",
};

/**
 * A missing block gives no issue, while null is refused at "settings.restaurant". Inside the
 * block, "enabled" meets two rules: false fails only the second, a text fails both, and a missing
 * value fails only the second.
 */
export function validateRestaurant(settings: Fields): SnapshotValidationIssue[] {
  const block = {
    holder: settings,
    field: "restaurant",
    prefix: "settings.",
    notARecord: "La configuración de restaurante debe ser un objeto.",
    allowedFields: PUBLIC_RESTAURANT_FIELDS,
  };
  // The issues keep the order of these calls, and the tests compare that order exactly, so moving
  // a call changes their expected lists.
  return checkBlock(block, (restaurant, prefix) => [
    ...checkFields(restaurant, [SWITCH_RULE], prefix),
    ...checkRequiredFields(restaurant, [ENABLED_RULE], prefix),
    ...validateLocation(restaurant, prefix),
    ...validateDeliveryPricing(restaurant, prefix),
    ...checkFields(restaurant, [SERVICE_MODES_RULE], prefix),
    ...validateOnlineOrdering(restaurant, prefix),
    ...validateGuestFlow(restaurant, prefix),
    ...validateWeeklyHours(restaurant, prefix),
    ...validateMenuSchedules(restaurant, prefix),
  ]);
}

/**
 * Applied with checkFields, so a location may leave out any of these. "CO" is a valid country
 * code, "co" isn't.
 */
const LOCATION_RULES: readonly FieldRule[] = [
  { fields: ["latitude"], accepts: isNumberWithin(-90, 90), message: "Latitud pública no válida." },
  { fields: ["longitude"], accepts: isNumberWithin(-180, 180), message: "Longitud pública no válida." },
  { fields: ["countryCode"], accepts: isTextLike(/^[A-Z]{2}$/), message: "Código de país público no válido." },
];

/**
 * The callback's path already includes the location, so a bad latitude is reported as
 * "settings.restaurant.location.latitude".
 */
function validateLocation(restaurant: Fields, prefix: string): SnapshotValidationIssue[] {
  const block = {
    holder: restaurant,
    field: "location",
    prefix,
    notARecord: "La ubicación pública del restaurante debe ser un objeto.",
    allowedFields: PUBLIC_LOCATION_FIELDS,
  };
  return checkBlock(block, (location, path) => checkFields(location, LOCATION_RULES, path));
}

/**
 * All of these are required once the block exists, even the pause message, which may be empty. The
 * numbers start at 1 and have no upper limit, and they aren't compared with one another.
 */
const ONLINE_ORDERING_RULES: readonly FieldRule[] = [
  {
    fields: ["status"],
    accepts: isOneOf("open", "busy", "paused"),
    message: "El estado de pedidos en línea no es válido.",
  },
  {
    fields: [
      "normalPrepMinutes",
      "busyPrepMinutes",
      "promisedPrepMinutes",
      "minimumLeadMinutes",
      "maximumAdvanceDays",
      "slotMinutes",
    ],
    accepts: isWholeNumberWithin(1),
    message: "El parámetro de demanda debe ser un entero positivo.",
  },
  {
    fields: ["scheduledOrderingEnabled"],
    accepts: isBoolean,
    message: "La programación de pedidos debe ser booleana.",
  },
  { fields: ["pauseMessage"], accepts: isTextOfAtMost(180), message: "El mensaje de pausa no es válido." },
];

function validateOnlineOrdering(restaurant: Fields, prefix: string): SnapshotValidationIssue[] {
  const block = {
    holder: restaurant,
    field: "onlineOrdering",
    prefix,
    notARecord: "El control de demanda del restaurante debe ser un objeto.",
    allowedFields: PUBLIC_ONLINE_ORDERING_FIELDS,
  };
  return checkBlock(block, (ordering, path) => checkRequiredFields(ordering, ONLINE_ORDERING_RULES, path));
}

/**
 * Unlike the fields of online ordering, these may be missing. A value of 365 days passes and 366
 * is refused.
 */
const GUEST_FLOW_RULES: readonly FieldRule[] = [
  {
    fields: ["enabled", "reservationsEnabled", "publicReservationsEnabled"],
    accepts: isBoolean,
    message: "La configuración pública de reservas debe ser booleana.",
  },
  {
    fields: ["maxAdvanceDays"],
    accepts: isWholeNumberWithin(1, 365),
    message: "El plazo público de reserva no es válido.",
  },
  {
    fields: ["defaultTurnMinutes"],
    accepts: isWholeNumberWithin(15, 360),
    message: "La duración pública del turno no es válida.",
  },
];

function validateGuestFlow(restaurant: Fields, prefix: string): SnapshotValidationIssue[] {
  const block = {
    holder: restaurant,
    field: "guestFlow",
    prefix,
    notARecord: "La configuración pública de reservas debe ser un objeto.",
    allowedFields: PUBLIC_GUEST_FLOW_FIELDS,
  };
  return checkBlock(block, (guestFlow, path) => checkFields(guestFlow, GUEST_FLOW_RULES, path));
}

/**
 * Hours need two digits: "08:00" and "23:59" pass, "8:00" and "24:00" don't.
 */
const isTimeOfDay = isTextLike(/^([01]\d|2[0-3]):[0-5]\d$/);

/**
 * The days of the week are the allowed fields, so an unknown day is reported as such. Its hours
 * are still checked, so "holiday" with an opening time of "8:00" gives two issues at the same
 * path.
 */
function validateWeeklyHours(restaurant: Fields, prefix: string): SnapshotValidationIssue[] {
  const block = {
    holder: restaurant,
    field: "weeklyHours",
    prefix,
    notARecord: "Los horarios semanales deben ser un objeto.",
    allowedFields: PUBLIC_WEEK_DAYS,
  };
  return checkBlock(block, (days, path) =>
    Object.entries(days).flatMap(([day, hours]) => validateDay(hours, path + day)),
  );
}

/**
 * All three values are required, and one issue covers the day whichever of them fails. The two
 * times aren't compared, so hours that run past midnight, such as 18:00 to 02:00, pass.
 */
function validateDay(hours: unknown, path: string): SnapshotValidationIssue[] {
  if (!isRecord(hours)) return [buildIssue(path, "El horario diario debe ser un objeto.")];
  const { enabled, open, close } = hours;
  const isValid = isBoolean(enabled) && isTimeOfDay(open) && isTimeOfDay(close);
  return [
    ...reportDisallowedFields(hours, PUBLIC_DAY_HOURS_FIELDS, `${path}.`),
    ...(isValid ? [] : [buildIssue(path, "El horario diario no es válido.")]),
  ];
}

/**
 * More than 12 schedules give a single issue and end the check, whereas a list of too many
 * campaigns is still checked item by item.
 */
function validateMenuSchedules(restaurant: Fields, prefix: string): SnapshotValidationIssue[] {
  if (!hasOwnField(restaurant, "menuSchedules")) return [];
  const [schedules, path] = [restaurant.menuSchedules, `${prefix}menuSchedules`];
  if (!isListWithin(0, 12)(schedules)) return [buildIssue(path, "La programación pública del menú no es válida.")];
  return schedules.flatMap((schedule, index) => validateSchedule(schedule, `${path}.${index}`));
}

function validateSchedule(schedule: unknown, path: string): SnapshotValidationIssue[] {
  if (!isRecord(schedule)) return [buildIssue(path, "La programación del menú debe ser un objeto.")];
  const { id, label, enabled, start, end, categoryIds } = schedule;
  // The id and the label only need to be truthy. The list of categories must exist but may be
  // empty, and it holds at most 80.
  const isValid =
    Boolean(id && label) &&
    isBoolean(enabled) &&
    isTimeOfDay(start) &&
    isTimeOfDay(end) &&
    isListWithin(0, 80)(categoryIds);
  return [
    ...reportDisallowedFields(schedule, PUBLIC_MENU_SCHEDULE_FIELDS, `${path}.`),
    ...(isValid ? [] : [buildIssue(path, "La programación del menú no es válida.")]),
  ];
}
