import type { Role } from '../routes';
import { cityTiles } from './dataNode/cityTiles';
import { forecasts } from './dataNode/forecasts';
import { ipLocation } from './dataNode/ipLocation';
import { metadata } from './dataNode/metadata';
import { notifications } from './dataNode/notifications';
import { places } from './dataNode/places';
import { reports } from './dataNode/reports';
import { users } from './dataNode/users';

const subjects: Role[] = [cityTiles, forecasts, ipLocation, metadata, users, reports, notifications, places];

/** The data node answers for many subjects; each has a file in `dataNode/` that gives its routes. */
export const dataNode: Role = (context) => Object.assign({}, ...subjects.map((subject) => subject(context)));
