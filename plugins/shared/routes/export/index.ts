export { exportRoute, routeFileTypes, type RouteFileKind } from './exportRoute';
