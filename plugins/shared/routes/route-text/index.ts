export { parseRouteString, writeRouteString, type RouteCoordsString, type RoutePoint } from './routeText';
