/*
 * Lists the ways to reduce a plan, shared by both choosers.
 */
import { capitalReductionModes } from "../records/debtOptions";

export const CAPITAL_REDUCTIONS = [
  { value: "capital_term", label: capitalReductionModes.capital_term },
  { value: "capital_payment", label: capitalReductionModes.capital_payment },
] as const;
