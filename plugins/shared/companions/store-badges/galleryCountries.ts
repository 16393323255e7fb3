/** Countries whose users are shown the badge of the fourth store. */
export const galleryCountries = new Set(
  `ae af am az bd bh bn bt cn cy ge hk id il in iq ir jo kg kh kp kw kz la lb lk mm mn mo mv my np om ph pk ps qa ru sa
  sy th tj tl tm tr uz vn ye ag ai ar aw bb bl bm bo bq br bs bz cl co cr cu cw dm do ec fk gd gf gp gt gy hn ht jm kn
  ky lc mf mq mx ni pa pe pr py sr sv sx tc tt uy vc ve vg vi ao bf bi bj bw cd cf cg ci cm cv dj dz eg eh er et ga gh
  gm gn gq gw ke km lr ls ly ma mg ml mr mu mw mz na ne ng re rw sc sd sh sl sn so ss st sz td tg tn tz ug yt za zm zw`.split(
    /\s+/,
  ),
);
