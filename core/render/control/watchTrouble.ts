import { appServices } from '../../foundation/page/appServices';
import * as trans from '../../foundation/texts/trans';

const longestSilenceMs = 30_000;

interface Trouble {
  addFailure: () => void;
  end: () => void;
}

/** Until its end, a second failure or a long silence of the servers is told, if the forecast is missed. */
export function watchTrouble(isMissed = (): boolean => true): Trouble {
  let failures = 0;
  let message: Promise<{ close(): void }> | undefined;
  const tell = () => {
    clearTimeout(timer);
    if (!isMissed()) return;
    message ??= appServices.displayTopMessage({ type: 'warning', html: trans.t.MSG_FORECAST_UNREACHABLE });
  };
  const timer = setTimeout(tell, longestSilenceMs);
  return {
    addFailure() {
      failures += 1;
      if (failures === 2) tell();
    },
    end() {
      clearTimeout(timer);
      void message?.then((banner) => banner.close());
    },
  };
}
