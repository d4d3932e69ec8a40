import { toTimestampMs } from "../../../core/rules/timestamps";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { OperationsBoardProps } from "../boardProps";
import { useBoardTime } from "../boardView";
import { nameTable } from "./occupiedTables";
import { describeRequest, formatWait } from "./tableNeeds";

type ServiceRequestsProps = Pick<OperationsBoardProps, "serviceRequests" | "onResolveServiceRequest">;

/** What guests ask for at their tables, the first of them first. */
export function ServiceRequests({ serviceRequests = [], onResolveServiceRequest }: ServiceRequestsProps) {
  const now = useBoardTime();
  if (serviceRequests.length === 0) return null;
  return (
    <section aria-labelledby="service-requests" className="rounded-card border border-bad bg-surface p-4">
      <h2 id="service-requests" className="font-semibold text-title">
        Solicitudes de mesa
      </h2>
      <ul className="mt-2 grid gap-2 sm:grid-cols-2 xl:grid-cols-3">
        {serviceRequests.map(({ id, tableLabel, tableCode, requestType, createdAt }) => {
          const name = nameTable({ label: tableLabel, tableCode });
          return (
            <li
              key={id}
              className="grid grid-cols-[1fr_auto] items-center gap-x-3 rounded-control bg-surface-2 px-3 pt-1 pb-2"
            >
              <h3 className="min-w-0 font-bold text-title">{name}</h3>
              <p className="col-span-2 text-bad text-input">
                {[describeRequest(requestType).text, formatWait(toTimestampMs(createdAt), now)]
                  .filter(Boolean)
                  .join(" · ")}
              </p>
              <QuorviSecondaryButton
                className="col-start-2 row-start-1"
                aria-label={`Atendida: ${name}`}
                disabled={!onResolveServiceRequest}
                onClick={() => onResolveServiceRequest?.(id)}
              >
                Atendida
              </QuorviSecondaryButton>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
