import * as Color from '../catalogue/Color';
// Each metric declares the setting of its unit, which must be known before saved settings are read.
import '../catalogue/metrics';
import * as authParams from '../foundation/authParams';
import * as connection from '../foundation/connection';
import * as detectDevice from '../foundation/detectDevice';
import * as device from '../foundation/device';
import * as http from '../foundation/http';
import * as sessionTracking from '../foundation/sessionTracking';
import * as trans from '../foundation/trans';

/** Starts the core: each module's `init` in an order that fixes the order of listeners (the last one runs first). */
export async function boot(): Promise<void> {
  detectDevice.init();
  device.init();
  sessionTracking.init();
  authParams.init();
  http.init();
  connection.init();
  Color.init();
  void trans.init();
}
