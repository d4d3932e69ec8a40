import { fileTriggers } from "./files/fileTriggers";
import { imports } from "./imports";
import { schedules } from "./schedules";
import { triggers } from "./triggers";

/** Everything that a project gets: the same functions, followers and schedules as the local backend. */
export { api } from "./api/api";
export { site } from "./site/site";
export const background = { ...triggers, ...schedules, ...imports, ...fileTriggers };
