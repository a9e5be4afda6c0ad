import { makeKeyedController } from './keyed-controller.ts';

/** The same for a view of which there is one: a request for it waits until it is shown. */
export function makeController<Payload, Report = Payload>() {
  const controller = makeKeyedController<Payload, Report>();
  const only = '';
  return {
    request: (payload: Payload) => controller.request(only, payload),
    getPending: () => controller.getPending(only),
    consumePending: () => controller.consumePending(only),
    subscribe: (listener: (payload: Payload) => void) => controller.subscribe(only, listener),
    setActive: (report: Report) => controller.setActive(only, report),
    clearActive: (report?: Report) => controller.clearActive(only, report),
    getActive: () => controller.getActive(only),
  };
}
