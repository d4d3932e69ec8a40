import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";

/**
 * Lays what somebody changed since they began over what holds now, which others may have changed meanwhile:
 *
 *   from ──(somebody's changes)──> changed
 *     └──(others' changes)──> onto ──(the same changes of somebody)──> the answer
 *
 * Records are laid member by member, lists as a whole.
 */
export function layChanges<Values extends object>(changed: Values, from: Values, onto: Values): Values {
  const [mine, before, answer] = [changed as Fields, from as Fields, { ...onto } as Fields];
  for (const name of new Set([...Object.keys(mine), ...Object.keys(before)])) {
    const [value, earlier, present] = [mine[name], before[name], answer[name]];
    if (hasSameContent(value, earlier)) continue;
    const canLayMembers = isRecord(value) && isRecord(earlier) && isRecord(present);
    answer[name] = canLayMembers ? layChanges(value, earlier, present) : value;
  }
  return answer as Values;
}
