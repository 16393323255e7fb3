import * as Color from '../catalogue/Color';
// Each metric declares the setting of its unit, which must be known before saved settings are read.
import '../catalogue/metrics';
import * as models from '../catalogue/models';
import { products } from '../catalogue/products';
import * as appsFlyer from '../foundation/appsFlyer';
import * as authParams from '../foundation/authParams';
import { broadcast } from '../foundation/broadcast';
import * as cloudSync from '../foundation/cloudSync';
import * as connection from '../foundation/connection';
import * as detectDevice from '../foundation/detectDevice';
import * as device from '../foundation/device';
import * as errorLogger from '../foundation/errorLogger';
import * as fetch from '../foundation/fetch';
import * as ga from '../foundation/ga';
import * as geolocation from '../foundation/geolocation';
import * as http from '../foundation/http';
import * as log from '../foundation/log';
import * as mobileUtils from '../foundation/mobileUtils';
import * as nativeStorage from '../foundation/nativeStorage';
import * as notifications from '../foundation/notifications';
import * as sessionTracking from '../foundation/sessionTracking';
import * as showableErrorsService from '../foundation/showableErrorsService';
import * as trans from '../foundation/trans';
import * as user from '../foundation/user';
import * as userAlerts from '../foundation/userAlerts';
import * as userFavs from '../foundation/userFavs';
import * as map from '../render/map';
import * as params from '../render/params';
import * as renderCtrl from '../render/renderCtrl';

/** Starts the core: each module's `init` in an order that fixes the order of listeners (the last one runs first). */
export async function boot(): Promise<void> {
  userFavs.init();
  errorLogger.init();
  detectDevice.init();
  device.init();
  sessionTracking.init();
  authParams.init();
  http.init();
  connection.init();
  Color.init();
  void trans.init();
  fetch.init(products);
  geolocation.init();

  ga.init();
  log.init();
  cloudSync.init();
  userAlerts.init();
  void notifications.init();
  user.init();

  map.init();
  models.init(() => map.map);
  renderCtrl.init();
  params.init();

  mobileUtils.init();
  nativeStorage.init();
  appsFlyer.init();
  showableErrorsService.init();

  broadcast.emit('dependenciesResolved');
}
