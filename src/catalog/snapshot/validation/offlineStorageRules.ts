/*
 * Checks the limits for offline storage, each field on its own and only if it is present; the
 * limits in GB and in bytes aren't compared with each other.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { checkFields, type FieldRule, isBoolean, isNumberWithin, isWholeNumberWithin } from "./fieldRules";

/**
 * The largest number of bytes is 100 × 1024³ = 107,374,182,400. Fractions are fine for GB, such as
 * 0.25, but not for bytes.
 */
const RULES: readonly FieldRule[] = [
  {
    fields: ["catalogOfflineStorageUnlimited"],
    accepts: isBoolean,
    message: "El desbloqueo de almacenamiento offline debe ser booleano.",
  },
  {
    fields: ["catalogOfflineStorageLimitGb"],
    accepts: isNumberWithin(0.25, 100),
    message: "El límite offline debe estar entre 0.25 y 100 GB.",
  },
  {
    fields: ["catalogOfflineStorageLimitBytes"],
    accepts: isWholeNumberWithin(1, 100 * 1_024 ** 3),
    message: "El límite offline en bytes no es válido.",
  },
];

export const validateOfflineStorage = (settings: Fields) => checkFields(settings, RULES, "settings.");
